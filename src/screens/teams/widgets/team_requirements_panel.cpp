/*
 * Shows the demands of a battle as rows of icons: rarity limits, hero classes, banned elements,
 * event elements and level properties. Each Init method first calls ShowOnly to pick the visible
 * groups and then fills them. No views are created here: the existing children of a row are
 * reused, and a child's sibling index picks its entry in the list. Spare children are switched
 * off, and entries beyond the last child are not shown.
 */
#include "screens/teams/widgets/team_requirements_panel.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "client/services/color_blind_helper.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/configuration/team_requirements.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(TeamRequirements) = {INJECT(_activityManager)};

// The sprite is a single mark, and the image is made as wide as the rarity demands: a 30 by 28
// sprite at rarity 4 becomes 120 by 28. The size comes from the sprite and not from the current
// width, so repeated calls do not add up. A rarity of 0 leaves no width.
void TeamRequirements::SetRarity(engine::Image& target, int32_t rarity) {
    const Vector2 mark = target.Sprite()->NativeSize();
    target.Transform().SetSize({mark.x * rarity, mark.y});
}

// Every Init method calls this first, which is what makes _activityManager available to the
// helpers that follow. Groups that are not named are hidden, so nothing remains of an earlier
// form.
void TeamRequirements::ShowOnly(std::initializer_list<const char*> groups) {
    EnsureInjection();
    for (engine::Object* group : Part("Groups").Children())
        group->SetActive(std::ranges::count(groups, group->Name()) > 0);
}

void TeamRequirements::ShowRarities(const TeamRarityRequirements& requirements) {
    SetRarity(Picture("Groups/Heroes/Stars"), requirements.MaxHeroRarity);
    SetRarity(Picture("Groups/Weapons/Stars"), requirements.MaxWeaponRarity);
    SetRarity(Picture("Groups/Items/Stars"), requirements.MaxItemRarity);
}

// Event elements take the first icons and level properties the ones after them.
void TeamRequirements::InitRarityRequirements(const TeamRarityRequirements& requirements,
                                              const std::vector<ElementType>& eventElements,
                                              const std::vector<std::string>& levelPropertyIds) {
    ShowOnly({"Heroes", "Weapons", "Items"});
    ShowRarities(requirements);
    const size_t count = eventElements.size() + levelPropertyIds.size();
    // Leaving here when there are no icons also protects the scale below, where 0 - 1 would wrap
    // round in an unsigned type.
    if (!Show("Groups/EventIcons", count > 0)) return;

    engine::Object& row = Part("Groups/EventIcons");
    // Each icon after the first shrinks the row by a tenth: one icon gives 1, three give 0.8. The
    // count is capped at the icons that exist, so a longer list does not shrink the row further.
    row.Transform().SetLocalScale(1 - 0.1f * (std::min<size_t>(count, row.ChildCount()) - 1));
    for (engine::Object* icon : row.Children()) {
        const size_t i = icon->SiblingIndex();
        icon->SetActive(i < count);
        // With two elements and one property, icons 0 and 1 show the elements, icon 2 shows
        // property 0 and the rest stay off.
        if (i < eventElements.size()) {
            ShowEventElement(*icon, eventElements[i]);
        } else if (i < count) {
            ShowLevelProperty(*icon, levelPropertyIds[i - eventElements.size()]);
        }
    }
}

void TeamRequirements::ShowEventElement(engine::Object& icon, ElementType element) {
    const float grey = ColorBlindHelper::GreyLevel(element);
    icon.Get<engine::Image>()->SetSprite(
        _activityManager->Configurations().BattleClientConfiguration().GetElementHerald(element));
    icon.Get<engine::Image>()->SetColor({grey, grey, grey, 1});
    // The reference to the icon stays good because the handler belongs to a button on that same
    // icon. Assigning it replaces the handler of an earlier call.
    icon.Get<CustomButton>()->OnClick = [this, &icon] {
        _activityManager->ShowInformationBox("events.specialproperty.title.elementshield",
                                             "events.specialproperty.description.elementshield", icon.Transform());
    };
}

void TeamRequirements::ShowLevelProperty(engine::Object& icon, const std::string& propertyId) {
    icon.Get<engine::Image>()->SetSprite(
        _activityManager->Configurations().BattleClientConfiguration().GetLevelPropertyIcon(propertyId));
    // The icon may still be tinted grey from an earlier call in which it showed an element, so the
    // colour is set back to white.
    icon.Get<engine::Image>()->SetColor({1, 1, 1, 1});
    // The id is copied, since the caller's list may be gone when the player taps. The property
    // itself is looked up at that moment.
    icon.Get<CustomButton>()->OnClick = [this, &icon, propertyId] {
        ShowStagePropertyInformationBox(
            *_activityManager, icon.Transform(),
            *GLH::Resolve(propertyId,
                          _activityManager->Configurations().LogicConfiguration()->Battle->LevelProperties));
    };
}

void TeamRequirements::InitHeroClassRequirements(const HeroClassGroup& requirements) {
    ShowOnly({"Classes"});
    for (engine::Object* entry : Part("Groups/Classes").Children()) {
        const size_t i = entry->SiblingIndex();
        entry->SetActive(i < requirements.HeroClasses.size());
        // Entries past the end of the class list were just switched off and must be skipped, or
        // the lookups below would read beyond it.
        if (!entry->Active()) continue;
        entry->GetInDescendants<StyledText>()->SetKey(Language::GetHeroClassKey(requirements.HeroClasses[i]));
        entry->GetInDescendants<engine::Image>()->SetSprite(CommonIcons::GetHeroClassIcon(requirements.HeroClasses[i]));
    }
}

void TeamRequirements::InitElementRequirements(const std::vector<ElementType>& prohibitedElements) {
    ShowOnly({"Elements"});
    ShowBannedElements(prohibitedElements);
}

// ShowRarities also sizes the stars of the item group, which has no visible effect here because
// that group is hidden.
void TeamRequirements::InitRequirementsForRaidTournament(const TeamRarityRequirements& rarities,
                                                         const TeamElementRequirements& elements) {
    ShowOnly({"Heroes", "Weapons", "Elements"});
    ShowRarities(rarities);
    ShowBannedElements(elements.BannedElements);
}

// Without a ban all five colours are shown, none of them crossed out.
void TeamRequirements::ShowBannedElements(const std::vector<ElementType>& elements) {
    Label("Groups/Elements/Title")
        .SetKey(elements.empty() ? "teamedit.requirements.all_elements" : "teamedit.requirements.banned");
    for (engine::Object* badge : Part("Groups/Elements/Badges").Children()) {
        const size_t i = badge->SiblingIndex();
        badge->SetActive(elements.empty() || i < elements.size());
        if (!badge->Active()) continue;
        // Without a ban the badge's position gives the element: badge 0 shows value 1 and badge 4
        // shows value 5. This relies on the colours being numbered from 1 in ElementType. With a
        // ban, the list itself is read.
        const ElementType element = elements.empty() ? static_cast<ElementType>(i + 1) : elements[i];
        badge->Get<engine::Image>()->SetSprite(
            _activityManager->Configurations().BattleClientConfiguration().GetElementHerald(element));
        badge->Find("Prohibited")->SetActive(!elements.empty());
    }
}

}  // namespace morvik
