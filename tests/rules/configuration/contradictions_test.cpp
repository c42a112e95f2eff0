/*
 * Changes one place of the shipped configuration at a time and checks whether the rules refuse it,
 * where and why. A path in text form is split by StepsOf, Changed rebuilds the JSON along these
 * steps, and With puts the new part into a copy of the record and turns the refusal into
 * "place|reason", or into an empty text if there is none. Numbered comes before With wherever a
 * path names an entry by its id, because Changed understands only indices. Other tests ask the
 * reverse: what may be missing, what other servers may leave out, and whether each kind of
 * reference is looked up at all.
 */
#include "rules/configuration/contradictions.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <ranges>
#include <set>

#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/parse_number.h"
#include "rules/configuration/client_config_and_id.h"
#include "rules/configuration/configuration_files.h"
#include "tests/source_names.h"

namespace morvik {
namespace {

// "battle.heroes[3].specialId": the first step is the part.
std::vector<std::string> StepsOf(std::string_view path) {
    // The example gives "battle", "heroes", "[3]", "specialId": list steps keep their brackets,
    // which is how Changed and Numbered tell them from members. A bracketed step runs to its
    // closing bracket, so the dots in products[com.zorvane.morvik.piggybank2] do not split it. The
    // search for the next separator begins at 1 to pass the dot that a step may start with; from 0
    // it would find that dot and never move on. Each bracket must be closed.
    std::vector<std::string> steps;
    while (!path.empty()) {
        const size_t end =
            path.starts_with('[') ? path.find(']') + 1 : std::min(path.find_first_of(".[", 1), path.size());
        steps.emplace_back(path.substr(path.starts_with('.') ? 1 : 0, end - (path.starts_with('.') ? 1 : 0)));
        path.remove_prefix(end);
    }
    return steps;
}

// A null value takes the element away.
JsonNode Changed(const JsonNode& node, std::span<const std::string> steps, const JsonNode& value) {
    // The steps are used up, so this is the place to change: the value stands for whatever was
    // here, and the calls above build their copies around it.
    if (steps.empty()) return value;
    if (!steps[0].starts_with('[')) {
        JsonNode object = node;
        object.SetField(steps[0], Changed(node.GetField(steps[0]), steps.subspan(1), value));
        return object;
    }
    // The list is built anew because an element may drop out, after which those behind it move up
    // by one. An index past the end matches nothing and leaves the elements as they are.
    JsonNode list = JsonNode::Array();
    const auto place = RequireNumber<size_t>(steps[0].substr(1, steps[0].size() - 2));
    for (size_t i = 0; i < node.Count(); i++) {
        const JsonNode item = i == place ? Changed(node.Items()[i], steps.subspan(1), value) : node.Items()[i];
        // A null drops out only as an element of a list; for a path that ends in a member's name,
        // the null is set as that member's value.
        if (!item.IsNull()) list.Add(item);
    }
    return list;
}

// Each test has its own instance and so its own reading of the shipped files.
class Contradictions : public testing::Test {
protected:
    // What is refused, or nothing.
    std::string With(const ClientConfigAndId& rules, const std::string& path, const JsonNode& value) {
        const std::vector<std::string> steps = StepsOf(path);
        const auto part = ParseEnum<ConfigPartId>(steps[0]);
        ClientConfigAndId changed = rules;
        // Only the part that the path begins with is replaced. The others stay as they were given,
        // so a reference from one part to another can break from either side.
        changed.SetPart(part, Changed(rules.GetPart(part), std::span(steps).subspan(1), value));
        try {
            RefuseContradictions(changed);
        } catch (const JsonException& error) {
            // One exception carries one place and one reason, so where a change breaks several
            // rules, only the refusal that is thrown first can be seen.
            return error.Path() + "|" + error.Message();
        }
        return "";
    }

    // "battle.heroes[fire_chief]" with the hero's index. What is added before him must not fail a test.
    std::string Numbered(const std::string& path) const {
        // Walks the shipped configuration along the path, with node at the element reached so far,
        // so that an id can be looked up in the list where it stands. The text is still empty at
        // the first step, which picks the part instead of a member.
        std::string numbered;
        JsonNode node;
        for (const std::string& step : StepsOf(path)) {
            if (!step.starts_with('[')) {
                node = numbered.empty() ? Shipped.GetPart(ParseEnum<ConfigPartId>(step)) : node.GetField(step);
                numbered += (numbered.empty() ? "" : ".") + step;
                continue;
            }
            const std::string id = step.substr(1, step.size() - 2);
            const auto items = node.Items();
            const auto named =
                std::ranges::find_if(items, [&](const auto& item) { return item.GetField("id") == JsonNode(id); });
            // An id that no entry has must be a number and is then taken as the index:
            // heroes[fire_chief] becomes the hero's position, while quests[0] stays as it is.
            const size_t index =
                named == items.end() ? RequireNumber<size_t>(id) : static_cast<size_t>(named - items.begin());
            // An index past the end is still written out, but the walk goes on from a null node
            // instead of reading beyond the list.
            node = index < items.size() ? items[index] : JsonNode();
            numbered += "[" + std::to_string(index) + "]";
        }
        return numbered;
    }

    const ClientConfigAndId Shipped = ReadDefaultConfigAndId("assets/rules");
};

TEST_F(Contradictions, AreRefusedWithTheirPlace) {
    // Value is JSON, so a text needs quotes of its own. An empty Place means that the refusal
    // names the changed path itself; it is given where another entry is blamed or the fault lies
    // deeper, as with the levelPropertyIds that hold frozen_tiles twice, where the second, [1], is
    // named. Reason is any telling piece of the message. Removing levelsSeason1HardMode[67], the
    // last of 68, leaves 67 levels, so that case must follow when the list grows.
    const struct {
        const char* Path;
        const char* Value;
        const char* Place;  // where it differs from the path
        const char* Reason;
    } cases[] = {
        // References.
        {"battle.heroes[tracksuit_assassin].specialId", "\"none\"", "",
         "there is no \"none\" in battle.characterSpecials"},
        {"other.logic.challengeSeasons.uniqueChallengeSeasons[0].path", "\"none\"", "", "challengeSeasonPaths"},
        {"other.logic.forge.recipes[0].craftingCost.itemToCount", R"({"none": 1})",
         "other.logic.forge.recipes[0].craftingCost.itemToCount.none", "inventory.items"},
        {"quests.questLines[gather_food].completionRewards", R"([{"type": "Hero", "id": "none", "amount": 1}])",
         "quests.questLines[gather_food].completionRewards[0].id", "battle.heroes"},
        {"other.logic.pvpEvents.pvpEventEntries[0].elementRequirementsId", "\"\"", "", "battle.teamElementReq"},
        {"shop.vipBoostOfferRotation[0].offerId", "\"bundle_war\"", "", "in shop.products:Vip"},
        {"other.logic.missions.missionTracks[2].missions[0].goalSubject", "\"\"", "", "no BuildingType \"\""},
        // Amounts.
        {"other.logic.pveEnergy.productionIntervalSeconds", "0", "", "must be 1 or more"},
        {"other.logic.progression.xpLevels[3].requiredXp", "-5", "", "must be 0 or more"},
        {"battle.weapons[nail_gun].rarity", "6", "", "must be 5 or less"},
        {"map.levelsSeason1[2].predeterminedWaves[0].enemyDefinitions[0].ascensionLevel", "2000000000", "",
         "must be 100 or less"},
        {"other.logic.pvpEvents.pvpEventEntries[0].startTime", "900000000", "", "is above endTime"},
        {"quests.questLines[gather_food].quests", "[]", "", "this needs 1 or more"},
        {"shop.customOfferContents[0].contents", "[]", "", "this needs 1 or more"},
        {"map.provincesSeason1[1].heroRewardWeights", "[0, 0, 0]", "", "no weight is above 0"},
        {"map.provincesSeason1[1].craftingRarityWeights", "[0, 0, 0, 0, 0]", "", "no weight is above 0"},
        {"map.provincesSeason1[1].weaponPartRarityWeights", "[1, 1, 1, 1, 1, 1, 1]", "", "this takes 6 or fewer"},
        {"shop.lottery.bonusChests[0].rarityWeights", "[0, 0, 0, 0, 1]", "shop.lottery.bonusChests[0]",
         "not of the rarities"},
        {"other.logic.raids.raidTiers[0].seasonLootTier.goldRewardWeights", "[0]",
         "other.logic.raids.raidTiers[0].seasonLootTier", "gems"},
        // What nobody could play.
        {"map.levelsSeason1[0].commonEnemyIds", R"(["boss_gang_leader"])", "", "none fits a place"},
        {"map.levelsSeason1[0].numberOfWaves", "0", "", "must be 1 or more"},
        {"shop.products[lottery_costume_1_bulk].heroProbabilityPerMil", "400",
         "shop.products[lottery_costume_1_bulk].id", "has no weapons"},
        {"other.logic.progression.xpLevels[29].maximumTeamCost", "2", "", "no team for this"},
        {"shop.firstSpenderGuaranteedHeroRarity", "6", "", "is too large; it must be 5 or less"},
        {"shop.products[com.zorvane.morvik.piggybank2].stashSize", "8", "", "must be 5 or less"},
        {"map.levelsSeason1[0].firstVisitElements", "[1, 6]", "map.levelsSeason1[0].firstVisitElements[1]",
         "must be 5 or less"},
        {"map.levelsSeason1[0].levelPropertyIds", R"(["frozen_tiles", "frozen_tiles"])",
         "map.levelsSeason1[0].levelPropertyIds[1]", "a battle takes only one"},
        {"map.levelsSeason1HardMode[67]", "null", "map.levelsSeason1HardMode", "67 levels, but 68"},
        {"other.logic.events.recurringZombieEvents.eventsRotation", "[]",
         "other.logic.events.recurringEventEntries[zombie].id", "not in the rotation of its type, RecurringZombie"},
        {"other.logic.events.eventQuestLineToFinalRewards[heist_easy].id", "\"heist_eazy\"",
         "quests.questLines[heist_easy].id", "its ranks have no rewards"},
        {"other.logic.events.allianceEventAllianceRankRewards", "[]",
         "other.logic.events.recurringEventEntries[allops].id", "its ranks have no rewards"},
        {"other.logic.events.uniqueEvents[summer].id", "\"winter\"", "", "no quest line has it"},
        {"quests.legendsQuestLines", "[]", "other.logic.events.uniqueEvents[legends].id", "no quest line has it"},
        {"other.logic.events.hexMap.hordeEnemiesCount", "90", "other.logic.events.hexMap", "no room"},
        {"other.logic.events.hexMap.hordeLevelIds[0]", "\"quest_gather_food_2\"", "", "a quest line"},
        {"battle.waveFormations[pvp].id", "\"none\"", "battle.waveFormations", "the game needs \"pvp\""},
        {"battle.weapons[blue_default].id", "\"none\"", "battle.weapons", "the game needs \"blue_default\""},
        {"battle.weapons[blue_default].element", "\"Red\"", "battle.heroes[tracksuit_assassin].element",
         "no blue_default of this element"},
        {"battle.specialProperties[0]",
         R"({"propertyType": "RandomSpecial", "id": "jumping_spark", "specialActionIds": ["chain_lightning"]})",
         "battle.characterSpecials[chain_lightning].id", "brings itself"},
        {"other.logic.heroAscension.recipes[0]", "null", "other.logic.heroAscension.recipes", "none leads to"},
        {"battle.heroes[tracksuit_assassin].parentHeroId", "\"riot_officer\"", "battle.heroes[tracksuit_assassin].id",
         "inventory.items lacks item_"},
        {"battle.heroes[futuristic_agent_costume_disco].element", "\"Blue\"", "",
         "futuristic_agent is of another element"},
        {"other.logic.heroClass.talentNodeCosts[0]", "null", "other.logic.heroClass.talentBonusProperties[1].id",
         "talentNodeCosts lacks Stat"},
        {"other.logic.base.buildings[7]", "null", "other.logic.base.buildings", "there is no Forge"},
        {"other.logic.base.buildings[10].buildingsPerStrongholdLevel[24]", "2",
         "other.logic.base.buildings[10].buildingsPerStrongholdLevel", "a base has only one"},
        {"other.logic.casino.classGameMaxDraws", "99",
         "other.logic.casino.classGameCardsPerRewardAmountPerLevel[0].values", "fewer cards than draws"},
        {"shop.products[lottery_featured_event_heist_bulk]", "null",
         "shop.products[lottery_featured_event_heist_bulk].id", "its page also offers ten"},
        {"shop.products[lottery_common].associatedHeroRarityWeights", "[0, 0, 290, 0, 0]", "shop.lottery.dailySummonId",
         "nobody and nothing"},
        {"shop.products[lottery_common_bulk].heroProbabilityPerMil", "1200", "shop.products[lottery_common_bulk].id",
         "nobody and nothing"},
        {"shop.products[lottery_hero_Summer_1].weaponRarityWeights", "[0, 0, 0, 1, 0]",
         "shop.products[lottery_hero_Summer_1].id", "nobody and nothing"},
        {"shop.products[lottery_token_zombies_badges].associatedHeroRarityWeights", "[1, 0, 0, 0, 0]",
         "shop.products[lottery_token_zombies_badges].id", "nobody and nothing"},
        {"shop.products[lottery_featured_mercenary_1].bonusChest", "\"\"",
         "shop.products[lottery_featured_mercenary_1].id", "promises a bonusChest"},
        {"shop.avatarShop.common.rotation[1].products[0]", "null", "shop.avatarShop.common.rotation[1]", "Five are"},
        {"shop.offers[0].products",
         R"([{"id": "party_bonus", "purchaseLimit": 1}, {"id": "party_bonus", "purchaseLimit": 1}])",
         "shop.offers[0].products[1].id", "stands here twice"},
        {"quests.questLines[masterwork_airmail].quests[0].level.levelPropertyIds", "[]", "",
         "MasterworkBoost comes first"},
        {"quests.questLines[monster_island_horde].quests[0].level.levelPropertyIds", R"(["frozen_tiles", "horde"])", "",
         "Horde comes first"},
        {"quests.questLines[monster_island_horde].quests[0].level.commonEnemyIds", "[]", "", "join the horde"},
        {"quests.questLines[ghost_town].quests[0].level.levelPropertyIds", R"(["code_elements", "pumpkin_special"])",
         "quests.questLines[ghost_town].quests[0].level.levelPropertyIds[1]", "has EventSpecial"},
        {"quests.questLines[ghost_town].quests[0].heroRewards", R"([{"type": "Gold", "amount": 5}])",
         "quests.questLines[ghost_town].quests[0].heroRewards[0].type", "heroRewards gives no Gold"},
        {"quests.questLines[ghost_town].completionRewards",
         R"([{"type": "HeroWithCostume", "id": "riot_officer", "amount": 1}])",
         "quests.questLines[ghost_town].completionRewards[0].type", "gives no HeroWithCostume"},
        {"quests.questLines[ghost_town].completionRewards",
         R"([{"type": "VipPass", "id": "lottery_hero", "amount": 1}])",
         "quests.questLines[ghost_town].completionRewards[0].id", "in shop.products:Vip"},
        {"quests.questLines[gain_experience].eventOrigin", "\"heist\"", "", "played in no event"},
        {"quests.classQuestLines[0].eventOrigin", "\"summer\"", "", "played in no event"},
        {"other.logic.pvpEvents.pvpEventEntries[2].specialRuleId", "\"whack_a_mole\"", "", "no horde to come"},
        {"other.logic.base.slots[8].levelRequirement", "3", "", "a new player builds"},
        {"other.logic.virality.milestoneRewards[2].invitesRequired", "0", "", "before this comes 1"},
        {"other.logic.raids.raidSeasonRankingRewards[0].rewards.rankRequirements", "[1, 3, 10, 25, 100]",
         "other.logic.raids.raidSeasonRankingRewards[0].rewards.rankRequirements[1]", "the best last"},
        // What the sections say when they are initialised.
        {"battle.pvpRerollCosts[0]", "null", "battle.pvpRerollCosts", "so this needs 25"},
        {"shop.dailyGoldRotation", "[]", "", "The daily gold needs a rotation"},
    };
    // A harmless change must pass first; if the shipped rules were refused as they stand, the
    // cases below would prove nothing.
    EXPECT_EQ(With(Shipped, "other.logic.initialGemAmount", JsonNode(1)), "");
    for (const auto& c : cases) {
        const std::string refused = With(Shipped, Numbered(c.Path), ParseJson(c.Value));
        // Place is numbered by the shipped rules, so an id is found even where the case renames
        // it. Where the case removes the entry, its index now belongs to the one that followed:
        // the refusal for lottery_featured_event_heist_bulk points at the next product. The
        // closing "|" makes the place match whole, as "battle.weapons" would otherwise also fit a
        // refusal inside one weapon.
        EXPECT_THAT(refused, testing::StartsWith(Numbered(*c.Place ? c.Place : c.Path) + "|"));
        // Several rules can refuse the same place, so the reason shows that the intended one did.
        EXPECT_THAT(refused, testing::HasSubstr(c.Reason));
    }
}

// Each year begins the calendars anew, in the middle of other rounds.
TEST_F(Contradictions, WhatShipsHasNoneInTheYearsToCome) {
    // In seconds and without leap days. The loop runs from 27 years, 851,472,000, to 34 years,
    // 1,072,224,000; the record that is read is dropped, since not throwing is the whole check.
    constexpr int64_t Year = 365 * 86'400;
    for (int64_t year = 27; year < 35; year++) EXPECT_NO_THROW(ReadDefaultConfigAndId("assets/rules", "", year * Year));
}

// What the maker takes out while people play, as long as nothing else speaks of it.
TEST_F(Contradictions, WhatMayGoIsNotMissed) {
    // These paths go to With without Numbered, so the indices are those of the shipped lists, and
    // each must lie within its list for an entry to go. After a change to a list, the index may
    // mean another entry, which must again be one that nothing refers to.
    for (const char* path :
         {"quests.questLines[0]", "shop.scheduledOffers[5]", "shop.slot1Rotation[0]",
          "other.logic.alliance.warRules[0]", "other.logic.alliance.titanLootTiers[11]",
          "other.logic.missions.missionTracks[1]", "other.logic.events.recurringEventEntries[30]",
          "other.logic.pvpEvents.pvpEventEntries[7]", "other.logic.raids.seasonEntries[3]",
          "other.logic.events.eventQuestLineToFinalRewards[0].rewardTiers[2]", "other.logic.trainingCamp.recipes[0]",
          "other.logic.challengeSeasons.recurringChallengeSeasons.challengeSeasonsEntries[9]"}) {
        EXPECT_EQ(With(Shipped, path, JsonNode()), "");
    }
}

// Who refuses one of their parts plays by other rules than they do, and all that he does is refused.
TEST_F(Contradictions, OtherServersMayLeaveEmptyWhatTheyDoNotUse) {
    // The bonus chest's rarityWeights and the product taken out of the avatar shop's rotation are
    // the very changes that the first test wants refused. There houseRules is as shipped; here it
    // is false, and Apply must accept them.
    const std::pair<const char*, const char*> cases[] = {
        {"other.logic.forge.recipes", "[]"},
        {"other.logic.weaponsmith.recipes", "[]"},
        {"other.logic.trainingCamp.recipes", "[]"},
        {"other.logic.trainingCamp.recipes[0].element", "\"None\""},
        {"other.logic.bank.deposits", "[]"},
        {"other.logic.missions.skipsResourceConfig.productionIntervalSeconds", "0"},
        {"other.logic.casino.classGameCardsPerRewardAmountPerLevel[0].values", "[0]"},
        {"other.logic.raids.seasonEntries[0].rewardsIndex", "\"none\""},
        {"shop.lootChests[0].loot.goldRewardWeights", "[0]"},
        {"shop.lottery.bonusChests[0].rarityWeights", "[0, 0, 0, 0, 1]"},
        {"shop.products[lottery_token_assassin_badges].lootConfig.goldRewardWeights", "[0]"},
        {"shop.warBundle.timeout", "0"},
        {"shop.vipBoostOfferRotation", "[]"},
        {"shop.avatarShop.common.rotation[1].products[0]", "null"},
    };
    for (const auto& [path, value] : cases) {
        ClientConfigAndId theirs = Shipped;
        // With would start from its own copy each time. This works on theirs, so that both changes
        // below stand in the same record.
        const auto change = [&theirs](const std::string& where, const JsonNode& to) {
            const std::vector<std::string> steps = StepsOf(where);
            const auto part = ParseEnum<ConfigPartId>(steps[0]);
            theirs.SetPart(part, Changed(theirs.GetPart(part), std::span(steps).subspan(1), to));
        };
        change("other.logic.houseRules", JsonNode(false));
        // The numbers come from Shipped and still fit theirs, because the change before this one
        // touched no list.
        change(Numbered(path), ParseJson(value));
        EXPECT_NO_THROW(theirs.Apply()) << path;
    }
}

TEST_F(Contradictions, WhatPlayersOwnKeepsTheNamesThatTheGameKnows) {
    // An id is tried only if program.Texts has it; the others may be renamed freely as far as this
    // test goes. An id that is named only in a directory not listed here would go unnoticed.
    const SourceNames program({"src/client", "src/rules", "src/screens", "src/ui", "server"});
    for (const char* place :
         {"battle.heroes", "battle.weapons", "other.logic.base.slots", "other.logic.inventory.items"}) {
        JsonNode table = Shipped.GetPart(ParseEnum<ConfigPartId>(StepsOf(place)[0]));
        // The first step has already picked the part, so the walk down to the table leaves it out.
        for (const std::string& step : StepsOf(place) | std::views::drop(1)) table = table.GetField(step);
        for (size_t i = 0; i < table.Count(); i++) {
            const std::string id(table.Items()[i].GetField("id").Str());
            if (!program.Texts.contains(id)) continue;
            // The entry stays in its list under another name, so what is missed is the id and not
            // the content. Only the reason is compared, since the place of the refusal may differ
            // from table to table.
            EXPECT_THAT(With(Shipped, place + ("[" + std::to_string(i) + "].id"), JsonNode("renamed")),
                        testing::HasSubstr("the game needs \"" + id + "\""));
        }
    }
}

// Each text of the rules is looked up somewhere, or is one of these. A new member that names an entry needs its line
// among the references.
TEST_F(Contradictions, EachIdIsLookedUp) {
    // These are names of members, not paths: a name listed here is passed over wherever it occurs.
    // Adding a common one therefore also hides references of that name in other tables.
    static const std::set<std::string_view> PlainTexts = {
        "accountDeletionHelpshiftPage", "associatedOrigin", "chartBoostAndroidAppId", "chartBoostAndroidSignature",
        "chartBoostPlacementAndroid", "chartBoostPlacementAndroidLowRes", "chatRulesUrl", "commanderNames", "eventIds",
        "goalSubject", "host", "icon", "id", "inviteUrl", "legalUrlPostFixForCacheBusting", "legendsEventId",
        "migratingToPrivacyPolicyUrl", "name", "occurrenceId", "offerGroup", "origin", "personalizedAdsUrl",
        "privacyPolicyUrl", "privateTemplateMessageTextKeys", "shareIdeaUrl", "termsOfServiceUrl",
        // The map's levels have one of their own; in a quest it is replaced.
        "provinceId"};
    // The rules are read together with the every_kind directory and differ from Shipped, which is
    // why With takes the rules as an argument and why the paths gathered here must go back to
    // these same rules.
    const ClientConfigAndId rules =
        ReadDefaultConfigAndId("assets/rules", "tests/rules/battle/configuration/every_kind");
    // emplace keeps the first path for a name, so "heroes.specialId" is tried at one hero and not
    // at each of them. That keeps the number of full checks down to one for each kind of text.
    std::map<std::string, std::string> examples;  // by the last two keys
    const std::function<void(const JsonNode&, const std::string&, const std::string&, const std::string&)> gather =
        [&](const JsonNode& node, const std::string& path, const std::string& around, const std::string& key) {
            // Only values are gathered. Ids that serve as names of members, like those in
            // itemToCount, do not come up here.
            if (node.IsString() && !node.Str().empty() && !PlainTexts.contains(key)) {
                examples.emplace(around + "." + key, path);
            }
            // Elements pass on the names of their list, so a text in a list of ids counts under
            // the list's own name, and all the entries of a table share theirs.
            for (size_t i = 0; i < node.Items().size(); i++) {
                gather(node.Items()[i], path + "[" + std::to_string(i) + "]", around, key);
            }
            // One level down, the current name becomes the surrounding one: from "heroes" with its
            // member "specialId" comes "heroes.specialId".
            for (const auto& [name, value] : node.Fields()) {
                gather(value, path + "." + std::string(name.Str()), key, std::string(name.Str()));
            }
        };
    for (const ConfigPartId part : ClientConfigAndId::AllPartIds) {
        gather(rules.GetPart(part), NameOf(part), "", NameOf(part));
    }
    for (const auto& [name, path] : examples) {
        // Any refusal will do, whatever its place or reason. An empty answer means that nobody
        // looked the text up.
        EXPECT_NE(With(rules, path, JsonNode("nonsense")), "") << name << " names nothing that exists, and passes";
    }
}

}  // namespace
}  // namespace morvik
