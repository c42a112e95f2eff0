#pragma once

namespace morvik {

class ActivityManager;

ActivityManager& ScreensOfTour();  // fails before the app has them

// What tours know of the stack of screens.
void AddScreenSteps();
void AddTutorialSteps();
void AddBlindPointerStep();
void AddAllianceSteps();
void AddSocialSteps();
void AddPlayerSteps();
void AddStorySteps();
void AddHexMapSteps();
void AddSummonSteps();
void AddWarSteps();
void AddShooterSteps();

}  // namespace morvik
