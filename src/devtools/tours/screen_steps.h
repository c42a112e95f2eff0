#pragma once

#include "devtools/tours/tour.h"

namespace morvik {

class ActivityManager;

ActivityManager& ScreensOfTour();  // fails before the app has them

// Does what a tutorial points at, once that rests. False when it points no more: its screen may go, as with the line.
bool FollowShownTutorial(Tour& tour, Tour::Words picture = {});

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
