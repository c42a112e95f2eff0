#pragma once

namespace morvik {

// What tours know of the outside services: how their stand-ins answer, and what they were asked.
void AddServiceSteps();

}  // namespace morvik
