/*
 * Tracks how far the player has come in each started quest line, from its start through wins,
 * scores and chests to the completion rewards. QuestsState keeps the lines by the server's id and
 * finds the configuration for each; QuestLineProgress counts within one line and has its
 * configuration passed in. Init must run first, since the lookups, checks and payouts go through
 * _progress. A line has to be started before it can advance, and completed with its end story
 * shown before the completion rewards can be taken. Config->HouseRules switches several methods
 * from strict checks to a tolerant handling of rules that changed while a line was running.
 */
#include "rules/map/quests/quests_state.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_battle_score.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/level_properties.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/teams/team_definition.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

namespace morvik {

// The members marked IgnoreInHash are two copies taken from the configuration at the start, and
// the chest count that AdvanceQuestLine raises only under HouseRules.
MODEL_MEMBERS(QuestLineProgress) = {
    MEMBER(ActiveQuestLineId),
    MEMBER(NextQuestIndex),
    MEMBER(EndStoryShown),
    MEMBER(RewardsCollected),
    MEMBER(ExpirationTime),
    MEMBER(ConfigId, Optional),
    MEMBER(Difficulty, Optional, IgnoreInHash),
    MEMBER(EventOrigin, OrEmpty, IgnoreInHash),
    MEMBER(Scores, Optional),
    MEMBER(OwnedWeaponIdToUsedCount, Optional),
    MEMBER(CollectedProgressChests, Optional),
    MEMBER(EarnedProgressChests, Optional, IgnoreInHash),
    MEMBER(MasterworkCooldownWarningShown, Optional),
    MEMBER(UsedOwnedHeroIds, Optional),
};

// The key of an entry is the id inside the line itself, so the two must agree. StartQuestLine sets
// both from the same info.Id.
MODEL_MEMBERS(QuestsState) = {MEMBER(QuestProgresses, MappedBy("activeQuestLineId"))};

// ---- one line ----

bool QuestLineProgress::IsCompleted(const QuestLineConfiguration& questLine) const {
    // With 5 quests the line is complete at 5 wins. The comparison is not for equality because
    // AdvanceQuestLine counts without an upper limit, and new rules may leave a line with fewer
    // quests than were won.
    return NextQuestIndex >= std::ssize(questLine.Quests);
}

int32_t QuestLineProgress::TotalScore() const { return Scores ? GLH::Sum(*Scores, std::identity()) : 0; }

int32_t QuestLineProgress::GetScore(int32_t levelIndex) const {
    // Only the upper end is tested here, so the caller must pass an index of 0 or more.
    return Scores && levelIndex < std::ssize(*Scores) ? At(*Scores, levelIndex) : 0;
}

bool QuestLineProgress::HasReachedProgressChest(const QuestLineConfiguration& questLine, int32_t chestIndex) const {
    const int64_t quests = std::ssize(questLine.Quests);
    const int64_t chests = std::ssize(questLine.ProgressChests);
    // With 10 quests and 3 chests the distance is 10 / 3 = 3, so the chests need 4, 7 and 10 wins;
    // the remainder falls before the first one. With more chests than quests the distance is 0 and
    // all of them need the whole line. Testing the index first also keeps an empty chest list from
    // a division by zero, as long as the index is not negative.
    return chestIndex < chests && NextQuestIndex >= quests - quests / chests * (chests - 1 - chestIndex);
}

bool QuestLineProgress::CanCollectQuestLineProgressChest(const QuestLineConfiguration& questLine,
                                                         int32_t chestIndex) const {
    // Rules out the negative index and the empty list that HasReachedProgressChest cannot take.
    if (chestIndex < 0 || questLine.ProgressChests.empty() || IsProgressChestCollected(chestIndex)) return false;
    // A chest that was once earned needs no second look at the wins. With 2 earned, index 1 stays
    // open to him even if new rules ask for more wins or leave a single chest.
    return chestIndex < EarnedProgressChests || HasReachedProgressChest(questLine, chestIndex);
}

bool QuestLineProgress::IsProgressChestCollected(int32_t chestIndex) const {
    return CollectedProgressChests && CollectedProgressChests->Contains(chestIndex);
}

void QuestLineProgress::CollectProgressChest(int32_t chestIndex) {
    // Only when there is no set yet: emplace on an existing one would throw away the chests
    // already collected.
    if (!CollectedProgressChests) CollectedProgressChests.emplace();
    CollectedProgressChests->Add(chestIndex);
}

void QuestLineProgress::MarkHeroesAsUsed(std::span<const TeamMemberDefinition> teamMembers) {
    if (!UsedOwnedHeroIds) UsedOwnedHeroIds.emplace();
    for (const TeamMemberDefinition& member : teamMembers) UsedOwnedHeroIds->Add(member.OwnedHeroId);
}

void QuestLineProgress::MarkWeaponsAsUsed(std::span<const TeamMemberDefinition> teamMembers) {
    if (!OwnedWeaponIdToUsedCount) OwnedWeaponIdToUsedCount.emplace();
    for (const TeamMemberDefinition& member : teamMembers) {
        // The default weapon is never counted, so it cannot cool down; GetMasterworkStatusEffects
        // gives it no effect either.
        if (member.IsEmpty() || member.HasDefaultWeapon()) continue;
        // A weapon without an entry counts as 0, so its first battle stores 1. A weapon carried by
        // two members counts twice.
        OwnedWeaponIdToUsedCount->SetItem(member.OwnedWeaponId, GetBattlesUsedCount(member.OwnedWeaponId) + 1);
    }
}

int32_t QuestLineProgress::GetBattlesUsedCount(std::string_view ownedWeaponId) const {
    return OwnedWeaponIdToUsedCount ? GLH::Lookup(*OwnedWeaponIdToUsedCount, ownedWeaponId) : 0;
}

std::vector<std::string> QuestLineProgress::GetMasterworkStatusEffects(
    std::span<const TeamMemberDefinition> teamMembers, const MasterworkBoostPropertyConfiguration& property,
    const GameProgress& progress) const {
    // Empty members are left out, while the default weapon gets an empty text. The result is
    // therefore in the order of the members present, and its indexes differ from those of the team
    // once a member is empty.
    std::vector<std::string> effects;
    for (const TeamMemberDefinition& member : teamMembers) {
        if (member.IsEmpty()) continue;
        if (member.HasDefaultWeapon()) {
            effects.emplace_back();
            continue;
        }
        const WeaponConfiguration& weapon = progress.Weapons->GetOwnedWeaponConfiguration(member.OwnedWeaponId);
        // With a boost count of 3, a weapon used 0, 1 or 2 times is boosted, and from the third
        // use on it gets the other effect. The count holds the battles already marked, so a call
        // after MarkWeaponsAsUsed speaks of the battle after that one.
        const bool boost = GetBattlesUsedCount(member.OwnedWeaponId) < property.WeaponBoostBattleCount;
        effects.push_back(property.GetBoostStatusEffectId(weapon, boost));
    }
    return effects;
}

// ---- all lines ----

void QuestsState::Init(GameProgress& progress, bool) { _progress = &progress; }

bool QuestsState::IsUnlocked() const {
    // A started line keeps the quests open even if the level requirement is raised. Once the last
    // line has been removed as obsolete, the level alone decides again.
    return !QuestProgresses.Empty() ||
           _progress->Progression->XpLevel >= _progress->Config->Quests->PlayerLevelRequirement;
}

// The line belongs to QuestProgresses. Do not hold the pointer across StartQuestLine, which may
// remove old lines.
const QuestLineProgress* QuestsState::GetProgress(int32_t activeQuestLineId) const {
    return GLH::Lookup(QuestProgresses, activeQuestLineId).get();
}

QuestLineProgress* QuestsState::GetProgress(int32_t activeQuestLineId) {
    return GLH::Lookup(QuestProgresses, activeQuestLineId).get();
}

// None for a line that was not started, or whose kind has left the configuration. Others know the line itself only.
const QuestLineConfiguration* QuestsState::GetConfiguration(int32_t activeQuestLineId) const {
    const QuestLineProgress* line = GetProgress(activeQuestLineId);
    if (!line) return nullptr;
    const QuestsConfiguration& quests = *_progress->Config->Quests;
    // LineOf gets the whole progress, so it can go by difficulty and event where the stored id no
    // longer helps; the common rules have only the id.
    return _progress->Config->HouseRules ? quests.LineOf(*line)
                                         : quests.GetQuestLineConfiguration(line->ConfigId.value_or(""));
}

std::optional<std::string> QuestsState::GetEventOrigin(int32_t activeQuestLineId) const {
    const QuestLineConfiguration* configuration = GetConfiguration(activeQuestLineId);
    return configuration ? std::optional(configuration->EventOrigin) : std::nullopt;
}

const GenericEventDefinition* QuestsState::GetEventRun(int32_t activeQuestLineId,
                                                       const EventsConfiguration& calendar) const {
    // A configuration is found only for a started line, so GetProgress below cannot be null. The
    // expiration time tells which of the event's runs is meant.
    const QuestLineConfiguration* configuration = GetConfiguration(activeQuestLineId);
    return configuration
               ? calendar.GetLastRun(configuration->EventOrigin, GetProgress(activeQuestLineId)->ExpirationTime)
               : nullptr;
}

std::vector<int32_t> QuestsState::GetLinesOfSameRun(int32_t activeQuestLineId) const {
    const EventsConfiguration& calendar = *_progress->Config->Events;
    const std::string event = GetEventOrigin(activeQuestLineId).value_or("");
    // Runs are compared by address, and two missing runs are equal: lines of one event that the
    // calendar no longer has still belong together. A line that was not started gives an empty
    // list, since only the keys present are looked through.
    return GLH::Where(QuestProgresses.Keys().ToList(), [&](int32_t id) {
        return id == activeQuestLineId || (!event.empty() && GetEventOrigin(id) == event &&
                                           GetEventRun(id, calendar) == GetEventRun(activeQuestLineId, calendar));
    });
}

void QuestsState::StartQuestLine(const StartQuestLineOperation& operation) {
    const QuestsConfiguration& quests = *_progress->Config->Quests;
    // Everything is checked before anything is added, so a bad entry late in the list does not
    // leave the earlier lines started.
    OrderedSet<int32_t> ids;
    for (const ActiveQuestLineInfo& info : operation.ActiveQuestLineInfos) {
        // HasProgress sees only lines started before; the set catches an id that comes twice in
        // the same operation.
        GLH::Assert(!HasProgress(info.Id) && ids.Add(info.Id));
        GLH::AssertWithContext(quests.GetQuestLineConfiguration(info.ConfigId) != nullptr, info.ConfigId);
    }
    for (const ActiveQuestLineInfo& info : operation.ActiveQuestLineInfos) {
        const QuestLineConfiguration& configuration = *quests.GetQuestLineConfiguration(info.ConfigId);
        auto line = std::make_shared<QuestLineProgress>();
        line->ActiveQuestLineId = info.Id;
        line->ConfigId = info.ConfigId;
        // Copies, so that difficulty and event are still known when the configuration has lost the
        // line.
        line->Difficulty = configuration.Difficulty;
        line->EventOrigin = configuration.EventOrigin;
        line->ExpirationTime = info.ExpirationTime;
        // One zero for each quest: 3 quests give 0, 0, 0. The common rules accept a score only for
        // an index that already has its place here.
        line->Scores.emplace(configuration.Quests.size(), 0);
        QuestProgresses.Add(info.Id, std::move(line));
        _progress->Missions->SetRequiredQuestAsSeen(info.ConfigId);
    }
    RemoveObsoleteQuestProgresses();
}

// An event may have been made longer. The common rules look at the line alone, which may end long before its event.
void QuestsState::RemoveObsoleteQuestProgresses() {
    // At time 1000 with a delay of 200, a line that ended at 800 is kept and one that ended at 799
    // goes.
    const int64_t oldestKept = _progress->Time - _progress->Config->Quests->QuestProgressExpirationDelay;
    // GetEventRun looks each line up in QuestProgresses, so the filter must be through before its
    // result replaces the dictionary.
    QuestProgresses = GLH::Where(QuestProgresses, [&](const auto& line) {
        const GenericEventDefinition* run = GetEventRun(line->ActiveQuestLineId, *_progress->Config->Events);
        // If the line ended at 700 and its event ends at 900, with 800 as the limit, HouseRules
        // keep it and the common rules drop it.
        return std::max(line->ExpirationTime, run && _progress->Config->HouseRules ? run->EndTime() : 0) >= oldestKept;
    });
}

void QuestsState::AdvanceQuestLine(int32_t activeQuestLineId) {
    QuestLineProgress* const line = GetProgress(activeQuestLineId);
    if (!line) return;
    line->NextQuestIndex++;
    if (!_progress->Config->HouseRules) return;
    const QuestLineConfiguration* const configuration = GetConfiguration(activeQuestLineId);
    // One win may reach several chests, hence a loop; it ends at the latest when the count equals
    // the number of chests. With 10 quests and 3 chests the count rises at wins 4, 7 and 10. It is
    // never lowered.
    while (configuration && line->HasReachedProgressChest(*configuration, line->EarnedProgressChests))
        line->EarnedProgressChests++;
}

void QuestsState::ConcludeQuestLine(const ConcludeQuestLineOperation& operation) {
    // Each id must name a started line. Whether the line is completed is not asked here but in
    // CanCollectQuestLineRewards.
    for (const int32_t id : operation.ActiveQuestLineIds) GLH::Resolve(id, QuestProgresses)->EndStoryShown = true;
}

bool QuestsState::CanCollectQuestLineRewards(int32_t activeQuestLineId) const {
    const QuestLineConfiguration* configuration = GetConfiguration(activeQuestLineId);
    // A line without completion rewards can never be collected, however far it is played.
    if (!configuration || configuration->CompletionRewards.empty()) return false;
    const QuestLineProgress& line = *GetProgress(activeQuestLineId);
    return line.IsCompleted(*configuration) && line.EndStoryShown && !line.RewardsCollected;
}

void QuestsState::CollectQuestLineRewards(const CollectQuestLineRewardsOperation& operation) {
    GLH::Assert(CanCollectQuestLineRewards(operation.ActiveQuestLineId));
    const QuestLineConfiguration& line = *GetConfiguration(operation.ActiveQuestLineId);
    _progress->Shop->DonateEntities(line.CompletionRewards);
    _progress->RecordChange(QuestLineCompletionRewardsReceived(line.CompletionRewards, line.Difficulty));
    _progress->Missions->ProcessEvent(QuestLineCompletedMissionEvent(line.Difficulty));
    // From here on CanCollectQuestLineRewards says no, so a repeated operation stops at the
    // assertion above.
    GetProgress(operation.ActiveQuestLineId)->RewardsCollected = true;
}

bool QuestsState::CanCollectQuestLineProgressChest(int32_t activeQuestLineId, int32_t chestIndex) const {
    const QuestLineConfiguration* configuration = GetConfiguration(activeQuestLineId);
    return configuration &&
           GetProgress(activeQuestLineId)->CanCollectQuestLineProgressChest(*configuration, chestIndex);
}

// Runs twice for one chest: the first call, without random values, checks the claim and asks for
// them; the second opens the chest with the server's seed.
OperationResult QuestsState::CollectQuestLineProgressChest(CollectQuestLineProgressChestOperation& operation) {
    QuestLineProgress* line = GetProgress(operation.ActiveQuestLineId);
    // A repeated operation, or one for a line that is gone, succeeds but gives nothing.
    if (!line || line->IsProgressChestCollected(operation.ChestIndex)) return OperationResult::Ok;
    // Under HouseRules only the first call checks, since the rules may change before the seed
    // arrives. The common rules check both times.
    if (!operation.HasRandom() || !_progress->Config->HouseRules)
        GLH::Assert(CanCollectQuestLineProgressChest(operation.ActiveQuestLineId, operation.ChestIndex));
    if (!operation.HasRandom()) return OperationResult::NeedRandom;

    const QuestLineConfiguration* configuration = GetConfiguration(operation.ActiveQuestLineId);
    if (!configuration || configuration->ProgressChests.empty()) return OperationResult::Ok;  // new rules came first
    const std::string& chestId = RowOrLast(configuration->ProgressChests, operation.ChestIndex);
    DeterministicRandom random = operation.GetServerRandom();
    const auto& chest = GLH::Resolve(chestId, _progress->Config->Shop->LootChests);
    operation.EntitiesReceived = _progress->Shop->ApplyLoot(chest->Loot, random);
    // Marks the index asked for, not the row that was opened, because IsProgressChestCollected
    // looks for that index.
    line->CollectProgressChest(operation.ChestIndex);
    return OperationResult::Ok;
}

int32_t QuestsState::ApplyEventQuestBattleResult(const EventBattleScore& score) {
    const int32_t total = score.TotalScore();
    QuestLineProgress& line = *GLH::Resolve(score.ActiveQuestLineId, QuestProgresses);
    const QuestLineConfiguration* configuration = GetConfiguration(score.ActiveQuestLineId);
    if (!line.Scores) line.Scores.emplace();
    // New rules may have added the quest, or taken out the line. Other servers refuse its score then.
    GLH::Assert(_progress->Config->HouseRules || (configuration && score.QuestIndex < std::ssize(*line.Scores)));
    // The server's word must not end the session: a score for a quest that is not there is passed over.
    if (configuration && score.QuestIndex >= std::ssize(*line.Scores))
        line.Scores->resize(std::max(line.Scores->size(), configuration->Quests.size()));
    // With 3 scores and 5 quests in the configuration, index 4 has made the list grow to 5 and
    // counts. Index 6 finds no place even then: the total is answered, but no score is kept and no
    // event marked.
    if (score.QuestIndex < 0 || score.QuestIndex >= std::ssize(*line.Scores)) return total;

    // Read before the list is written, because the high score check below needs the old value.
    // After a best of 120, a total of 150 is stored and reported; 90 or another 120 changes
    // nothing.
    const int32_t best = line.GetScore(score.QuestIndex);
    At(*line.Scores, score.QuestIndex) = std::max(best, total);

    // It may come after the end, when the event has begun anew. The common rules do not look.
    const std::string& eventId = configuration ? configuration->EventOrigin : line.EventOrigin;
    auto* const event = _progress->Events->GetChallengeEventState(eventId);
    const bool isAny = !_progress->Config->HouseRules;
    // For a line that expired at 1500, an event that began at 1000 is marked, but a new run that
    // began at 2000 is not.
    if (event && (isAny || event->EventStartTime < line.ExpirationTime)) event->MarkStarted();
    if (best < total) _progress->RecordChange(NewEventHighscoreGameProgressEvent(line.Difficulty));
    return total;
}

}  // namespace morvik
