#pragma once

namespace morvik {

// Makes "TutorialTest.PerformOnboarding" known to the AutomaticTestManager.
void AddTutorialTest();

}  // namespace morvik
