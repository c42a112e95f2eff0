/*
 * Handles the costume side of the hero card, keeping apart the look on show and the look the hero
 * wears. Picking a costume sends a definition to the activity, which rebuilds the card around it,
 * so ConfigId afterwards names the picked look. Equipping goes through a level check, a
 * confirmation if the hero stands in certain teams, and the rules, before the progress is changed.
 * Summon previews share the same widgets but have no need of an owned hero, so they are told apart
 * before anything reads one.
 */
#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "core/support/logging.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/card/hero_card_activity.h"
#include "screens/heroes/card/hero_card_view.h"
#include "screens/heroes/costumes/costume_selector.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

// Looking through a hero's costumes on its card, and putting one on.

namespace morvik {

// False for a hero that is not owned; callers rely on this and use OwnedHero right after a true
// answer.
bool HeroCardView::HasCostumes() const {
    return Hero().OwnedHero() && Hero().Progress().Heroes->HasCostumesForHero(Hero().OwnedId());
}

// With neither a preview nor costumes the selector is left as it is, which does no harm, as
// SetCostumeButtons then hides its panel.
void HeroCardView::InitCostumeSelector() {
    if (Hero().IsCostumeSummonPreview) {
        _costumeSelector->InitForCostumeSummonPreview(Hero().Progress(), Hero().ConfigId());
    } else if (HasCostumes()) {
        _costumeSelector->Init(Hero().Progress(), *Hero().OwnedHero(), Hero().ConfigId(),
                               [this] { Card().ShowCostumeFeatureLockedDialog(); });
    }
}

void HeroCardView::SetCostumeButtons() {
    // Comes before the early return, since the bonus icon can be visible while the costume panel
    // is not.
    ShowCostumeBonus();
    const bool preview = Hero().IsCostumeSummonPreview;
    if (!Show("Front/Costumes", preview || HasCostumes())) return;
    // In a preview there may be no owned hero, and IsCostumeActive would dereference it. The check
    // for preview in front keeps it from being called.
    _costumeSelector->Refresh(preview, !preview && IsCostumeActive());
    _costumeSelector->EquipButton().OnClick = [this] { ShowCostumeChangeConfirmationIfNeededAndChangeActiveCostume(); };

    TextKey message = "herocard.permanent_bonus.description";
    // A preview leaves out the paragraph on team changes, as it has no hero in a team.
    if (!preview) message = TextKey::Paragraphs({message, "herocard.costume.team_change_description"});
    // The message is captured by value because the tooltip opens long after this method has
    // returned.
    OnTooltip("Front/Costumes/Info", [this, message](engine::Transform& rect) {
        Manager().ShowInformationBox("costumeitem.header", message, rect);
    });
}

void HeroCardView::ShowCostumeBonus() {
    const HeroConfiguration& config = Hero().Config;
    const int32_t bonusLevel = Hero().Definition().PermanentCostumeBonusLevel;
    // The icon appears for a hero with costumes, for one that already has a permanent bonus level,
    // and for an owned hero shown in a costume.
    if (!Show("Front/Icons/CostumeBonus", HasCostumes() || bonusLevel > 0 || (config.IsCostume() && Hero().IsOwned())))
        return;

    const BattleConfiguration& battle = *Hero().LogicConfig->Battle;
    // Owned heroes count the costumes they have, previews those available at the current time, and
    // all others stay at 0.
    int32_t costumeCount = 0;
    if (Hero().OwnedHero()) {
        costumeCount = Hero().Progress().Heroes->OwnedCostumesForHero(Hero().OwnedId()).Count();
    } else if (Hero().IsCostumeSummonPreview) {
        costumeCount = static_cast<int32_t>(battle.GetAvailableCostumeIds(config.Id, Hero().Progress().Time).size());
    }
    const TextColor color = bonusLevel > 0 ? TextColor::BrightYellow : TextColor::FadedGrey;
    // A single costume needs no number. The count of a preview does not appear here either, but
    // still reaches the tooltip below.
    Show("Front/Icons/CostumeBonus/Amount", Hero().OwnedHero() && costumeCount > 1);
    Label("Front/Icons/CostumeBonus/Amount").SetKey("herocard.costume.amount", std::to_string(costumeCount));
    for (const char* path : {"Front/Icons/CostumeBonus/Amount", "Front/Icons/CostumeBonus/Text"})
        Label(path).SetColor(color);

    const CostumeConfiguration& costumes = *Hero().LogicConfig->Costumes;
    const std::string bonusesId = config.GetCostumeBonusesId(battle),
                      maxLevelId = config.GetMaxLevelCostumeBonusesId(battle);
    // Both ids are passed here and to GetCostumeBonuses, so that the icon and the figures in the
    // tooltip rest on the same values.
    const bool best = costumes.HasMaxLevelCostumeBonus(bonusLevel, config.Rarity, bonusesId, maxLevelId);
    engine::Image& icon = Picture("Front/Icons/CostumeBonus/Icon");
    icon.SetSprite(CommonIcons::GetIcon(best ? IconType::CostumeBonusMax : IconType::CostumeBonus));
    // Without a bonus level the icon is grey. Null takes the grey off again, which matters because
    // the same icon is reused when the card is rebuilt.
    icon.SetMaterial(bonusLevel > 0 ? nullptr : UiStyles::Instance().GrayscaleMaterial);
    const CostumeBonuses bonuses = costumes.GetCostumeBonuses(bonusLevel, config.Rarity, bonusesId, maxLevelId);
    // Bonuses and count are copied into the handler, as both are locals that are gone when it
    // runs.
    OnTooltip("Front/Icons/CostumeBonus", [this, bonuses, costumeCount](engine::Transform& rect) {
        ShowCostumeBonusTooltip(Card().Manager(), bonuses, costumeCount, rect);
    });
}

// On the island a hero wears what it has set out in.
bool HeroCardView::IsCostumeActive() const {
    // Away from the island the worn look is the hero's active definition. This needs an owned
    // hero, so callers check for one first.
    if (!Hero().IsMonsterIsland) return Hero().OwnedHero()->ActiveHeroDefinition().Id == Hero().ConfigId();
    return std::ranges::any_of(Hero().Progress().Heroes->GetHexMapAttackTeam().TeamMembers,
                               [this](const TeamMemberDefinition& member) {
                                   // A team member may carry no definition id, and then wears the
                                   // plain look. Such a hero counts as active on the card of its
                                   // plain look and as not active on that of a costume. A hero
                                   // outside the attack team matches no member, so none of its
                                   // looks is active.
                                   const std::string worn = member.ActiveHeroDefinitionId.value_or("");
                                   return member.OwnedHeroId == Hero().OwnedId() &&
                                          (worn == Hero().ConfigId() || (worn.empty() && !Hero().Config.IsCostume()));
                               });
}

void HeroCardView::ChangeVisibleCostume(const std::string& costumeId) {
    if (Hero().IsCostumeSummonPreview) {
        // A preview shows the costume fully upgraded, not at the level of a hero the player has.
        return Card().ChangeCostume(Heroes::GetFullyUpgradedHeroDefinition(*Hero().LogicConfig, costumeId,
                                                                           Hero().Progress().Time, false, true));
    }
    const KeyHeroDefinitionPair* const owned = Hero().OwnedHero();
    // Without an owned hero there is no level or parent to show the costume with.
    if (!owned) return;
    // A costume not yet created gets a basic definition tied to its hero by key. The activity then
    // tries to create the costume while it rebuilds the card.
    Card().ChangeCostume(owned->HasCostume(costumeId)
                             ? owned->GetHeroDefinition(costumeId).Copy()
                             : HeroDefinition::BasicCostumeWithIdAndParent(costumeId, owned->Key));
}

// The order of the checks decides what the player sees. With a required level of 10, level 9 gets
// the locked dialog and level 10 goes on. After that, a hero that is not owned, as in a preview,
// or a look already worn ends it silently.
void HeroCardView::ShowCostumeChangeConfirmationIfNeededAndChangeActiveCostume() {
    if (Hero().Progress().Progression->XpLevel < Hero().LogicConfig->Costumes->CostumesXpLevelRequirement)
        return Card().ShowCostumeFeatureLockedDialog();
    if (!Hero().OwnedHero() || IsCostumeActive()) return;
    if (!IsCostumeChangedConfirmationDialogNeeded()) return ChangeActiveCostume();

    const Action cancel = [this] { Manager().HideInformationBox(); };
    // Both actions run later from the box and capture this, so they act on the look that is on the
    // card at that moment.
    const Action equip = [this] {
        ChangeActiveCostume();
        Manager().HideInformationBox();
    };
    Card().ShowFullInformationBox("costume.changed.title", "costume.changed.message",
                                  _costumeSelector->EquipButton().Transform(), VerticalPosition::Auto,
                                  {{"common.cancel", cancel}, {"costume.equip", equip, ButtonStyle::Highlighted}});
}

// Asks when the change would also alter a hero in the main team, the war defense or an active
// tournament defense. The island never asks, since the look there belongs to its own attack team.
bool HeroCardView::IsCostumeChangedConfirmationDialogNeeded() const {
    const GameProgress& progress = Hero().Progress();
    const std::string id = Hero().OwnedId();
    return !Hero().IsMonsterIsland && (progress.Heroes->IsInMainTeam(id) || progress.Heroes->IsHeroInWarDefense(id) ||
                                       progress.PvpEvents->IsHeroInActiveTournamentDefenseTeam(id));
}

void HeroCardView::ChangeActiveCostume() {
    // A costume has to exist before it can be worn. If it cannot be created, nothing changes and
    // no message comes from here.
    if (!Card().CreateCostumeIfNeeded()) return;
    // Copied, so that both managers below get the same ids whatever the first call changes.
    const std::string ownedId = Hero().OwnedId(), costumeId = Hero().ConfigId();
    // Ok alone leads on to the change. Two refusals are told to the player, a missing costume goes
    // to the log, and all other results end quietly.
    switch (Hero().Progress().Heroes->CanChangeActiveCostume(ownedId, costumeId)) {
        case OperationResult::Ok: break;
        case OperationResult::CannotChangeCostumeDuringRaidTournament:
            return Manager().ShowLightweightNotification("costume.error.cannot_change_during_raid_tournament");
        case OperationResult::NotEnoughTeamCost:  // of the war's defense, on servers that let no team stay
            return Manager().ShowSimpleDialog("NotEnoughTeamCost", "teamedit.insufficientteamcost.title",
                                              "teamedit.insufficientteamcost.message");
        case OperationResult::CostumeNotOwned:
            return Logging::LogWarning("Trying to change costume " + costumeId + " for ownedHeroId " + ownedId +
                                       ", but the costume does not exist.");
        default: return;
    }
    // The progress goes first and the screens after it, so that whatever they read then is already
    // the new look.
    Manager().ProgressManager().ChangeActiveCostume(ownedId, costumeId, Card().IsPlayerInHexMapCampsite(),
                                                    Hero().IsMonsterIsland);
    Manager().ChangeActiveCostume(ownedId, costumeId);
    ZorAudio::PlaySound("ui_item_appear");
    // Reads the worn look again, so it has to follow the change; before it, the button would still
    // show the old state. The first argument can be false, as a card without an owned hero does
    // not get this far.
    _costumeSelector->Refresh(false, IsCostumeActive());
}

}  // namespace morvik
