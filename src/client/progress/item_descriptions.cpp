/*
 * Chooses the text keys for an item's name and description. The description depends on the item's
 * runtime type: a refill of a specific amount uses a generic text with its number, a battle item
 * fills named parameters from its status effects, and the rest share one fallback that can show a
 * lottery token's amount.
 */
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "rules/battle/characters/status_effects/status_effect_configuration.h"
#include "rules/battle/characters/status_effects/status_effect_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/common/text_key.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"

namespace morvik {

namespace {

// What the first of the item's effects that knows the name says.
std::string GetStatusEffectArgument(const BattleItemConfiguration& item, const BattleConfiguration& battle,
                                    const std::string& name) {
    // No battle or caster exists here, so the item's own HealthPoints serve as the base attack and
    // its StatusEffectTurns as the duration.
    const StatusEffectArguments arguments{
        .BaseAttack = item.HealthPoints, .TurnsDuration = item.StatusEffectTurns, .CastedByAlly = true, .MaxMana = -1};
    // The order of the effects matters. If the first returns an empty text for the name and the
    // second returns "12", the result is "12" and later effects are not created.
    for (const std::string& id : item.StatusEffects) {
        std::string value = GLH::Resolve(id, battle.StatusEffects)->CreateInstance(arguments)->GetTextParameter(name);
        if (!value.empty()) return value;
    }
    return {};
}

}  // namespace

TextKey ConfigurationManager::GetItemName(const ItemConfiguration& itemConfig) {
    return Language::GetItemNameKey(itemConfig.Id);
}

TextKey ConfigurationManager::GetItemDescription(const std::string& itemId) {
    const auto rules = LogicConfiguration();
    // The raw pointer owns nothing, so rules has to stay in scope while item is used. A null item
    // would fail each cast below and reach the fallback.
    const ItemConfiguration* const item = GLH::Lookup(rules->Inventory->Items, itemId).get();
    const std::string key = Language::GetItemDescriptionKey(itemId);

    const auto* refill = dynamic_cast<const RefillItemConfiguration*>(item);
    // A refill with another kind of amount is not handled here and goes on to the checks below,
    // with the key made from its own id.
    if (refill && refill->TypeOfRefillAmount == RefillAmountType::Specific) {
        return TextKey::Format(Language::GetItemDescriptionKey(Language::GetGenericTypeOfRefillId(*refill)),
                               Language::ShortenedNumber(refill->RefillAmount));
    }
    if (const auto* battleItem = dynamic_cast<const BattleItemConfiguration*>(item)) {
        // The text keeps the configuration alive.
        return TextKey::NamedFormat(key,
                                    battleItem->GetTextParameterFunction([rules, battleItem](const std::string& name) {
                                        return GetStatusEffectArgument(*battleItem, *rules->Battle, name);
                                    }));
    }
    const auto* token = dynamic_cast<const LotteryTokenItemConfiguration*>(item);
    // An amount of 10 gives "10", while 1 gives an empty text, as does an item that is no lottery
    // token. The function below ignores the parameter's name, so each placeholder gets this same
    // value.
    const std::string amount = token && token->AmountForSummon > 1 ? std::to_string(token->AmountForSummon) : "";
    return TextKey::NamedFormat(key, [amount](const std::string&) { return amount; });
}

}  // namespace morvik
