/*
 * Works out what a quest gives and shows, and finds the quest line behind an id. Init stamps each
 * quest's level with a prefixed line id and its index, and the lookups by level undo exactly that,
 * so Init has to come first for levels taken from here. Lines live in three tables that are
 * searched in a fixed order. Random results come from a generator seeded by run and quest, which
 * lets separate callers arrive at the same outcome.
 */
#include "rules/map/quests/quests_configuration.h"

#include "rules/common/glh.h"
#include "rules/map/quests/quests_state.h"

namespace morvik {

MODEL_MEMBERS(QuestConfiguration) = {
    MEMBER(Level),
    MEMBER(RecommendedTeamPower, Optional),
    MEMBER(GoldReward, Optional),
    MEMBER(AvatarReward, OrEmpty),
    MEMBER(HeroRewards),
    MEMBER(WeaponRewards),
    MEMBER(ItemRewards),
    MEMBER(ItemRewardsAlternative),
    MEMBER(DisplayedEntities),
    MEMBER(LootTier),
    MEMBER(XpLevelRequirement, Optional),
    MEMBER(AlternativeRewardsCustomChance, Optional),
};

MODEL_MEMBERS(QuestLineConfiguration) = {
    MEMBER(Id),
    MEMBER(Difficulty),
    MEMBER(EventOrigin, OrEmpty),
    MEMBER(RarityRequirementsId),
    MEMBER(HeroClassGroupRequirementsId),
    MEMBER(Duration),
    MEMBER(LootProvince),
    MEMBER(LootItemLimit),
    MEMBER(Quests),
    MEMBER(MinDifficultyMultiplierPerMil),
    MEMBER(MaxDifficultyMultiplierPerMil),
    MEMBER(CompletionRewards),
    MEMBER(ProgressChests, OrEmpty),
    MEMBER(MinimumAllianceScore, Optional),
};

MODEL_MEMBERS(QuestsConfiguration) = {
    MEMBER(Enabled),
    MEMBER(PlayerLevelRequirement),
    MEMBER(MapPositionsCount),
    MEMBER(SimultaneousRecurringQuestsCount),
    MEMBER(RareQuestMinimumGapDays),
    MEMBER(RareQuestMaximumGapDays),
    MEMBER(WeaponQuestIntervalDays),
    MEMBER(UncommonQuestProbabilityPerMil),
    MEMBER(SpecialQuestGapSeconds),
    MEMBER(QuestProgressExpirationDelay),
    MEMBER(ClassQuestsActiveDays),
    MEMBER(ClassQuestTimeOfDayHours),
    MEMBER(QuestLines, MappedBy("id")),
    MEMBER(ClassQuestLines, MappedBy("id")),
    MEMBER(LegendsQuestLines, MappedBy("id")),
};

// ---- a quest ----

DeterministicRandom QuestConfiguration::Random(int32_t activeQuestLineId, int32_t questIndex) {
    // The seed is the plain sum, so run 40 and quest 2 give 42. Equal arguments repeat the same
    // sequence, and a change here would have to reach all who rely on that.
    return DeterministicRandom::WithSeed(activeQuestLineId + questIndex);
}

const std::vector<EntityIdWithAmount>& QuestConfiguration::DrawLoot(IRandom& random) const {
    // Drawn even when there are no alternative rewards, so the generator always moves on by the
    // same step. A custom chance of 0 means the default of 500, not never; a quest without
    // alternatives leaves that list empty.
    const bool alternative = random.NextBool(AlternativeRewardsCustomChance < 1 ? AlternativeRewardsDefaultChancePerMil
                                                                                : AlternativeRewardsCustomChance);
    return alternative && !ItemRewardsAlternative.empty() ? ItemRewardsAlternative : ItemRewards;
}

std::string QuestConfiguration::GetRecommendedTeamPower(int32_t activeQuestLineId, int32_t questIndex,
                                                        const QuestLineConfiguration& questLine) const {
    // The first number of a fresh generator, so it does not depend on anything drawn elsewhere.
    // The 64-bit type keeps the product below from overflowing.
    const int64_t multiplierPerMil =
        Random(activeQuestLineId, questIndex)
            .NextInt(questLine.MinDifficultyMultiplierPerMil, questLine.MaxDifficultyMultiplierPerMil);
    // Dividing by 10000 and multiplying by 10 applies the per mil and rounds down to tens: 1234 at
    // 1050 per mil is 1295700, then 129, then 1290.
    return std::to_string(RecommendedTeamPower * multiplierPerMil / 10000 * 10);
}

// DisplayedEntities sets the order, and heroes, weapons and items each have a cursor of their own.
// Hero, Gold, Hero shows the first hero, the gold, then the second hero. Rewards beyond the listed
// places are not shown.
std::vector<EntityIdWithAmount> QuestConfiguration::GetDisplayedRewards(
    const std::vector<EntityIdWithAmount>& drawnLoot) const {
    std::vector<EntityIdWithAmount> shown;
    size_t items = 0, heroes = 0, weapons = 0;
    for (const EntityType type : DisplayedEntities) {
        const auto showAmount = [&](int32_t amount) { shown.push_back({type, {}, amount}); };
        const auto showNext = [&](const std::vector<EntityIdWithAmount>& rewards, size_t& cursor) {
            if (cursor == rewards.size()) return;  // new rules may have taken it out
            shown.push_back({type, rewards[cursor].Id, rewards[cursor].Amount});
            cursor++;
        };
        switch (type) {
            case EntityType::None: break;
            case EntityType::Food: showAmount(Level.FoodReward); break;
            case EntityType::Iron: showAmount(Level.IronReward); break;
            case EntityType::Recruits: showAmount(Level.RecruitsReward); break;
            case EntityType::Xp: showAmount(Level.XpReward); break;
            case EntityType::Gold: showAmount(GoldReward); break;
            case EntityType::Hero: showNext(HeroRewards, heroes); break;
            case EntityType::Weapon: showNext(WeaponRewards, weapons); break;
            case EntityType::Item:
                // Shown as drawn, with its own type. A place without loot left is skipped.
                if (items < drawnLoot.size()) shown.push_back(drawnLoot[items++]);
                break;
            case EntityType::Avatar:
                if (!AvatarReward.empty()) shown.push_back({type, AvatarReward, 1});
                break;
            // Types without a rule here still take their place, with no id and an amount of 0.
            default: showAmount(0); break;
        }
    }
    // If no place yields anything, the whole drawn loot is shown instead.
    return shown.empty() ? drawnLoot : shown;
}

// ---- a line ----

bool QuestLineConfiguration::IsSeasonal() const {
    using enum QuestLineDifficulty;
    return Difficulty == SeasonalEventEasy || Difficulty == SeasonalEventNormal || Difficulty == SeasonalEventAdvanced;
}

bool QuestLineConfiguration::IsAllianceEvent() const {
    using enum QuestLineDifficulty;
    return Difficulty == AllianceRegular || Difficulty == AllianceVeteran || Difficulty == AllianceElite;
}

// The index counts from 0. A common line's first quest is shown as 1, while that of an uncommon,
// rare, special or class line is shown as 2.
int32_t QuestLineConfiguration::GetDifficultyIndex(int32_t levelIndex) const {
    const bool startsHigher =
        Difficulty == QuestLineDifficulty::RecurringUncommon || Rare() || IsSpecial() || IsClassQuest();
    return levelIndex + (startsHigher ? 2 : 1);
}

// ---- all lines ----

void QuestsConfiguration::Init() {
    for (const QuestLineTable* table : {&QuestLines, &ClassQuestLines, &LegendsQuestLines}) {
        for (const auto& [id, line] : *table) {
            // Restarts for each line, so the index equals the quest's place in Quests, which
            // GetQuestConfiguration relies on.
            int32_t index = 0;
            // A line "abc" gives its quests the province id "quest_abc" with indexes 0, 1, 2. The
            // table is const, but its shared pointers lead to lines that can be changed.
            for (QuestConfiguration& quest : line->Quests) quest.Level.Id = {std::string(LevelPrefix) + id, index++};
        }
    }
}

std::string QuestsConfiguration::GetQuestLineId(const LevelId& levelId) {
    // Cuts six characters without comparing them to the prefix, so it is meant for ids made by
    // Init. The minimum keeps substr from throwing on a shorter id, which gives an empty string.
    return levelId.ProvinceId.substr(std::min(LevelPrefix.size(), levelId.ProvinceId.size()));
}

// An id present in two tables resolves to the earlier one. The line stays owned by its table.
const QuestLineConfiguration* QuestsConfiguration::GetQuestLineConfiguration(std::string_view questLineId) const {
    for (const QuestLineTable* table : {&QuestLines, &ClassQuestLines, &LegendsQuestLines}) {
        if (const auto* line = table->TryGetValue(questLineId)) return line->get();
    }
    return nullptr;
}

const QuestLineConfiguration* QuestsConfiguration::GetQuestLineConfiguration(const LevelId& levelId) const {
    return GetQuestLineConfiguration(GetQuestLineId(levelId));
}

const QuestLineConfiguration* QuestsConfiguration::LineOf(const QuestLineProgress& begun) const {
    // The temporary string lives until the call returns, which is long enough because no view of
    // it is kept.
    return LineOf(begun.ConfigId.value_or(""), begun.Difficulty, begun.EventOrigin);
}

const QuestLineConfiguration* QuestsConfiguration::LineOf(std::string_view id, QuestLineDifficulty difficulty,
                                                          std::string_view eventOrigin) const {
    if (const auto* const own = GetQuestLineConfiguration(id)) return own;
    const QuestLineConfiguration* last = nullptr;
    for (const QuestLineTable* table : {&QuestLines, &ClassQuestLines, &LegendsQuestLines}) {
        for (const auto& line : table->Values()) {
            // There is no early exit, so a later match replaces an earlier one, also across
            // tables. Both kind and event origin must agree; without a match the result is null.
            if (line->Difficulty == difficulty && line->EventOrigin == eventOrigin) last = line.get();
        }
    }
    return last;
}

const QuestConfiguration& QuestsConfiguration::GetQuestConfiguration(const LevelId& levelId) const {
    const QuestLineConfiguration* line = GetQuestLineConfiguration(levelId);
    // The null test comes first because the size is read from the line. In a line of three quests,
    // the indexes 0 to 2 pass and 3 fails.
    GLH::AssertWithContext(line && levelId.Index >= 0 && levelId.Index < std::ssize(line->Quests), levelId);
    return At(line->Quests, levelId.Index);
}

}  // namespace morvik
