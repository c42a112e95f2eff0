#include "screens/summons/selection/monthly_hero_entry.h"

#include <cmath>

#include "client/content/localisation/language_keys.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/summons/summon_art.h"
#include "screens/summons/summon_client_configuration.h"
#include "screens/summons/summon_screen.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

FIELD_STRUCT_FIELDS(MonthlyEntryHalf) = {FIELD(Button), FIELD(Art),   FIELD(Background),
                                         FIELD(Frame),  FIELD(Stars), FIELD(Name)};
// The weapon's half is optional since the screen also uses a template that has only the hero's.
COMPONENT_FIELDS(MonthlyHeroEntry) = {FIELD(_hero), OPTIONAL_FIELD(_weapon), FIELD(_description), FIELD(_timer)};

void MonthlyEntryHalf::Show(const std::string& nameKey, Color color, int32_t rarity,
                            const SummonSelectionFeaturedClientData* place) {
    Button->InScrollableList = true;
    Name->SetKey(nameKey);
    Background->SetColor(color.WithAlpha(0.8f));
    Frame->SetColor(color);
    SetStarCount(*Stars, rarity);
    // Without a placement the art keeps the position and size that the template gave it.
    if (!place) return Art->SetSprite(CommonIcons::GetMissingGraphicsIcon());
    Art->Transform().SetAnchoredPosition(place->Position);
    // The sign of the scale is dropped, so a placement of -1.2 shows at 1.2 and is not mirrored
    // here.
    Art->Transform().SetLocalScale({std::abs(place->Scale), std::abs(place->Scale), 1});
    Art->SetFillAmount(place->Cropping);
}

void MonthlyHeroEntry::Configure(const HeroConfiguration& hero, const WeaponConfiguration* weapon, int64_t endTime,
                                 SummonScreen& screen) {
    std::string origin = Language::Lower(hero.Origin);
    // Digits go wherever they stand, so numbered origins share one text: "abc2" and "abc3" both
    // lead to "summon.exclusive.abc".
    std::erase_if(origin, [](char letter) { return letter >= '0' && letter <= '9'; });
    _description->SetKey("summon.exclusive." + origin);
    // The timer is given the time that is left, not the moment of the end: an end at 5000 with
    // progress at 4400 gives 600.
    _timer->SetKey(std::make_shared<ClientTimer>(endTime - screen.Progress().Time), 2);
    ShowHero(hero, screen);
    if (weapon) ShowWeapon(*weapon, screen);
}

void MonthlyHeroEntry::ShowHero(const HeroConfiguration& hero, SummonScreen& screen) {
    const BattleClientConfiguration& looks = screen.BattleClientConfiguration();
    const auto* const place = screen.SummonConfiguration().FindFeaturedHero(hero.Id);
    _hero.Show(Language::GetHeroNameKey(hero.Id), looks.ElementClientData(hero.Element).Color, hero.Rarity, place);
    // Set before the early return, so the details open even without artwork. The id is copied, but
    // the screen is held by reference and must outlive the button.
    _hero.Button->OnClick = [&screen, id = hero.Id] { screen.ShowHeroInfoMaxStats(id, false); };
    if (!place) return;
    if (const auto art = looks.GetHeroData(hero.Id); art->Animated()) {
        // Show has already placed and scaled this object, so the animated hero gets no offset of
        // its own. Only the still image is disabled, not its owner, which now carries the hero.
        PlaceAnimatedHero(*art, _hero.Art->Owner(), {}, art->Scale);
        _hero.Art->SetEnabled(false);
    } else {
        BundledHeroData::SetAsync(HeroClientData::GetHeroAssetId(hero.Id), _hero.Art, {}, {}, true);
    }
}

void MonthlyHeroEntry::ShowWeapon(const WeaponConfiguration& weapon, SummonScreen& screen) {
    const auto* const place = screen.SummonConfiguration().FindFeaturedWeapon(weapon.Id);
    _weapon.Show(Language::GetWeaponNameKey(weapon.Id),
                 screen.BattleClientConfiguration().ElementClientData(weapon.Element).Color, weapon.Rarity, place);
    _weapon.Button->OnClick = [&screen, id = weapon.Id] { screen.ShowWeaponInfoMaxStats(id); };
    if (place) BundledWeaponData::SetAsync(GetWeaponAssetId(weapon.Id), _weapon.Art, {}, {}, true);
}

}  // namespace morvik
