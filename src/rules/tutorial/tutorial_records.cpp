/*
 * Carries out what tutorial flows do to the rest of the game: the gifts at their start or end, the
 * actions that are free meanwhile, and the rule by which a record counts as completed.
 * TutorialsState calls Init first, and the later methods reach configuration, inbox and items
 * through the _progress it binds. While a flow runs, IsModifierEnabled answers for it and
 * PostApply watches the applied operations for the one that finishes the record.
 */
#include "rules/tutorial/tutorial_records.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/minigames/mini_game_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapon_events.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/social/inbox/mail.h"
#include "rules/social/invites/virality_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

MODEL_MEMBERS(ITutorialState) = {};
MODEL_MEMBERS(SimpleTutorialState) = {MEMBER(_completed)};
MODEL_MEMBERS(RepeatableTutorialState) = {};
MODEL_MEMBERS(HeroClassUnlockedTutorialState) = {};
MODEL_MEMBERS(InviteAFriendTutorialState) = {MEMBER(CompletedAt)};
MODEL_MEMBERS(ResumableTutorialState) = {MEMBER(_started), MEMBER(_completed)};
// _type is left out because TutorialsState passes it to Init at each binding.
MODEL_MEMBERS(BattleItemsTutorialState) = {};
MODEL_MEMBERS(WeaponLevelUpTutorialState) = {MEMBER(WeaponDisassembled)};
MODEL_MEMBERS(MiniGameTutorialState) = {};

// With three emblem items and EmblemsDonatedAfterTutorial at 10, the mail carries four entries: 10
// of each emblem and one reset token. The early return matters because
// TutorialsState::CompleteTutorial calls this without asking Completed first.
void HeroClassUnlockedTutorialState::CompleteTutorial() {
    if (Completed()) return;  // one gift only
    SimpleTutorialState::CompleteTutorial();

    const LogicConfiguration& config = *_progress->Config;
    std::vector<EntityIdWithAmount> gift;
    for (const ItemConfiguration* emblem : config.Inventory->GetItems(ItemType::HeroEmblem, 0, false)) {
        gift.push_back({EntityType::Item, emblem->Id, config.HeroClass->EmblemsDonatedAfterTutorial});
    }
    gift.push_back({EntityType::Item, InventoryConfiguration::HeroTalentsResetTokenItemId, 1});
    _progress->Inbox->AddMail(DonationMail("hero_class_tutorial_donation", _progress->Time,
                                           "tutorial.heroclass.emblems_donation.title",
                                           "tutorial.heroclass.emblems_donation.body", std::move(gift)));
}

bool InviteAFriendTutorialState::Completed() const {
    // Completed at 1000 with a cooldown of 500, this is true up to 1499 and false from 1500.
    // Started follows Completed here, so the flow can then start again.
    return _progress->Time < CompletedAt + _progress->Config->Virality->TutorialCooldown;
}

void InviteAFriendTutorialState::CompleteTutorial() { CompletedAt = _progress->Time; }

// ---- battle items ----

void BattleItemsTutorialState::Init(GameProgress& progress, TutorialType type) {
    ITutorialState::Init(progress);
    _type = type;
}

void BattleItemsTutorialState::StartTutorial() {
    // The started mark survives an abort, and StartTutorialFlow returns early on it, so the items
    // are not given a second time.
    ResumableTutorialState::StartTutorial();
    _progress->AddItem(_type == TutorialType::BattleItems ? "battle_bandage" : "battle_hand_grenade", 2);
}

bool BattleItemsTutorialState::IsModifierEnabled(GameLogicModifier modifier) const {
    return modifier == GameLogicModifier::FreeBattle || modifier == GameLogicModifier::DontAutoFillBattleItems ||
           modifier == GameLogicModifier::BattleGuaranteedHit;
}

// ---- a weapon's first level ----

void WeaponLevelUpTutorialState::StartTutorial() {
    ResumableTutorialState::StartTutorial();
    const WeaponConfiguration& weapon = _progress->Config->Battle->GetWeaponConfig("assault_rifle_ak");
    _progress->Weapons->AddWeapon(weapon.Id, std::nullopt, true);
    const WeaponLevelUpParameters& parameters = _progress->Config->WeaponLevelUp->GetConfig(weapon.Rarity, 1);
    // Unapply on a cost hands it out instead of taking it. The food is a separate figure of the
    // same parameters and is added on its own.
    parameters.LevelUpCost(weapon.Element).Unapply(*_progress);
    _progress->AddFood(parameters.BaseFoodCost, false);
}

bool WeaponLevelUpTutorialState::IsModifierEnabled(GameLogicModifier modifier) const {
    // The epic summon stays free for as long as the flow runs, the disassembly only until one has
    // been done.
    return modifier == GameLogicModifier::FreeEpicWeaponSummon ||
           (modifier == GameLogicModifier::FreeDisassembly && !WeaponDisassembled);
}

void WeaponLevelUpTutorialState::PostApply(const Operation& operation) {
    if (operation.OperationType() == OperationType::DisassembleWeapons) WeaponDisassembled = true;
    // This marks the record alone. TutorialsState keeps the flow as the current one until its last
    // step, so its modifiers still hold after the level up.
    if (operation.OperationType() == OperationType::LevelUpWeapon) CompleteTutorial();
}

// ---- the minigame ----

bool MiniGameTutorialState::CanContinue() const { return _progress->Config->MiniGame->Enabled; }

void MiniGameTutorialState::PostApply(const Operation& operation) {
    if (operation.OperationType() == OperationType::CompleteTutorial) CompleteTutorial();
}

}  // namespace morvik
