/*
 * Changes the player's profile, block list, mails and tutorials by filling in operations and
 * passing them to Apply, and reads the player's own data back from the current state. Two
 * templates build the operations that need a mail id or a tutorial. The tutorial methods also
 * write to the log, and two of them keep a crash report key on the step that the player is at.
 */
#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager_core.h"
#include "core/support/logging.h"
#include "core/support/telemetry.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/inbox/inbox_operations.h"
#include "rules/social/profile/profile_operations.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/player_data.h"
#include "rules/tutorial/tutorial_operations.h"
#include "rules/tutorial/tutorials_state.h"

// The profile, mail and tutorials.

namespace morvik {

namespace {

// T cannot be deduced and has to be named by the caller; it can be any operation with a MailId.
// The pointer keeps its concrete type.
template <class T>
std::shared_ptr<T> OperationOnMail(const std::string& mailId) {
    auto operation = std::make_shared<T>();
    operation->MailId = mailId;
    return operation;
}

// T is named by the caller and Tutorial is deduced from the argument. So one helper serves
// TutorialType, SimpleTutorialType and the plain tracking name, as long as T's own Tutorial field
// accepts that type.
template <class T, class Tutorial>
std::shared_ptr<T> OperationOnTutorial(Tutorial tutorial) {
    auto operation = std::make_shared<T>();
    operation->Tutorial = tutorial;
    return operation;
}

void TagCrashReportsWithTutorial(const std::string& place) { Telemetry::Sink().SetCustomKey("Tutorial", place); }

}  // namespace

// Built anew from the current state at each call and returned by value, so a caller that wants
// later changes has to ask again.
PlayerData GameProgressManagerCore::GetOwnPlayerData() const {
    const GameProgress& progress = CurrentProgress();
    PlayerData data;
    data.Name = progress.Profile->Name;
    data.AvatarId = progress.Profile->AvatarId;
    data.AvatarBackgroundId = progress.Profile->AvatarBackgroundId;
    data.AvatarPinId = progress.Profile->AvatarPinId;
    data.SeasonBundleFrameActive = progress.ValorFrameEnabledAndShown();
    data.Trophies = progress.SeasonTrophies();
    data.XpLevel = progress.Progression->XpLevel;
    return data;
}

void GameProgressManagerCore::UpdateProfileName(const std::string& playerName) {
    auto operation = std::make_shared<UpdateProfileNameOperation>();
    operation->Name = playerName;
    // The language is read from the system here, at the time of the renaming, and not passed in by
    // the caller.
    operation->LanguageCode = Language::GetISOCode(Language::GetSystemLanguage());
    Apply(std::move(operation));
}

void GameProgressManagerCore::UpdateProfileAvatar(const std::string& avatarId, const std::string& backgroundId,
                                                  const std::string& pinId, bool avatarValorFrameShown) {
    auto operation = std::make_shared<UpdateProfileAvatarOperation>();
    operation->AvatarId = avatarId;
    operation->AvatarBackgroundId = backgroundId;
    operation->AvatarPinId = pinId;
    operation->AvatarValorFrameShown = avatarValorFrameShown;
    Apply(std::move(operation));
}

void GameProgressManagerCore::BlockPlayer(const std::string& playerId, const std::string& playerName,
                                          int64_t messageTime, const ChatRoomDefinition* chatRoom, int32_t allianceId) {
    auto operation = std::make_shared<BlockPlayerOperation>();
    operation->PlayerId = playerId;
    operation->PlayerName = playerName;
    operation->MessageTime = messageTime;
    // The chat room is optional: with null the operation keeps its default. Otherwise the room is
    // copied, so the caller's pointer need not outlive this call.
    if (chatRoom) operation->ChatRoom = *chatRoom;
    operation->AllianceId = allianceId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UnblockPlayer(const std::string& playerId) {
    auto operation = std::make_shared<UnblockPlayerOperation>();
    operation->PlayerId = playerId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::ReadMail(const std::string& mailId) { Apply(OperationOnMail<ReadMailOperation>(mailId)); }

void GameProgressManagerCore::ApplyMail(const std::string& mailId) {
    Apply(OperationOnMail<ApplyMailOperation>(mailId));
}

void GameProgressManagerCore::DeleteMail(const std::string& mailId) {
    Apply(OperationOnMail<DeleteMailOperation>(mailId));
}

void GameProgressManagerCore::StartTutorialFlow(const std::string& firstStepId, TutorialType tutorialType) {
    // Set before the operation is applied, so that a crash while applying is already reported
    // under this tutorial and its first step.
    TagCrashReportsWithTutorial(NameOf(tutorialType) + "/" + firstStepId);
    Logging::LogInfo("Start tutorial: " + NameOf(tutorialType));
    auto operation = OperationOnTutorial<StartTutorialFlowOperation>(tutorialType);
    operation->FirstStepId = firstStepId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UpdateCurrentTutorialStep(const std::string& tutorialTrackingName,
                                                        const std::string& completedStepId,
                                                        const std::string& nextStepId, bool isCheckpoint,
                                                        bool skipped) {
    // No next step means that the tutorial ends with this one, which is logged whether or not it
    // is a checkpoint.
    if (nextStepId.empty()) {
        TagCrashReportsWithTutorial("");
        Logging::LogInfo("Complete tutorial: " + tutorialTrackingName);
    } else {
        // The key names the step to come, the log line the one just done. With tracking name T,
        // completed step a and next step b, the key becomes T/b and a checkpoint is logged as T/a.
        TagCrashReportsWithTutorial(tutorialTrackingName + "/" + nextStepId);
        if (isCheckpoint) Logging::LogInfo("Tutorial checkpoint: " + tutorialTrackingName + "/" + completedStepId);
    }
    auto operation = OperationOnTutorial<UpdateCurrentTutorialStepOperation>(tutorialTrackingName);
    operation->CompletedStepId = completedStepId;
    operation->NextStepId = nextStepId;
    operation->Checkpoint = isCheckpoint;
    operation->Skipped = skipped;
    Apply(std::move(operation));
}

void GameProgressManagerCore::AbortCurrentTutorialFlow() {
    // Copied before Apply, which may change the current tutorial, so the log line and the
    // operation speak of the same one.
    const TutorialType running = CurrentProgress().Tutorials->CurrentTutorialType;
    Logging::LogInfo("Abort tutorial: " + NameOf(running));
    Apply(OperationOnTutorial<AbortTutorialFlowOperation>(running));
}

void GameProgressManagerCore::CompleteSimpleTutorial(SimpleTutorialType tutorialType) {
    Logging::LogInfo("Complete tutorial: " + NameOf(tutorialType));
    Apply(OperationOnTutorial<CompleteSimpleTutorialOperation>(tutorialType));
}

void GameProgressManagerCore::CompleteTutorial(TutorialType tutorialType) {
    Logging::LogInfo("Complete tutorial: " + NameOf(tutorialType));
    Apply(OperationOnTutorial<CompleteTutorialOperation>(tutorialType));
}

}  // namespace morvik
