#pragma once

namespace morvik {

// The steps of the tour `every_screen`, which follows other tours and pictures each screen and dialog where it first
// meets it, on a phone with a notch, on a tablet and in a wide window; and those that read whether texts fit.
void AddSurveySteps();

}  // namespace morvik
