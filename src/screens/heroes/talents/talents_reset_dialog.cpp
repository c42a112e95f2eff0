/*
 * Fills and shows the dialog that resets a hero's talent tree, paid with gems or with a token.
 * Configure works out the emblems that come back and derives the gem price from them, then wires
 * up the buttons. Both ways of paying close the dialog and end in one shared function, which
 * resets the tree and then fires the caller's callback. The gem path first checks the rules and
 * asks for confirmation, while the token path goes there directly.
 */
#include "screens/heroes/talents/talents_reset_dialog.h"

#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/openers.h"
#include "screens/shop/openers.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

void ShowTalentsResetDialog(ActivityManager& screens, const std::string& ownedHeroId,
                            std::function<void()> onTreeReset) {
    TalentsResetDialog& dialog = screens.MakeDialog<TalentsResetDialog>();
    // The dialog is filled before it is shown, because its size and the token section depend on
    // the hero's owner and stock.
    dialog.Configure(ownedHeroId, onTreeReset);
    screens.ShowDialogWithoutButtons("hero.talenttree.reset", dialog, DialogType::Normal);
}

COMPONENT_FIELDS(TalentsResetDialog) = {FIELD(_contents), INJECT(_activityManager)};

void TalentsResetDialog::Configure(const std::string& ownedHeroId, const std::function<void()>& onTreeReset) {
    ActivityManager& manager = *_activityManager;
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();
    const HeroClassConfiguration& classes = *progress.Config->HeroClass;
    const HeroDefinition& hero = progress.Heroes->GetOwnedHero(ownedHeroId).HeroDefinition;
    const int32_t emblems = classes.GetTalentsResetEmblemsToReturn(progress.Config->Battle->GetHeroConfig(hero.Id),
                                                                   hero.GetUnlockedTalentNodesForUi(), true);
    const int32_t price = classes.GetTalentTreeResetGemsCost(emblems);
    // The tax is given per mil and the text names the share that is kept: a tax of 100 gives 900 /
    // 1000 = 0.9, or 90 percent. The float divisor matters, as whole numbers would round that down
    // to 0.
    const L shareKept(Language::FormattedPercentage((1000 - classes.TalentTreeResetEmblemsTaxPerMil) / 1000.0f));
    Part<StyledText>("Message").SetKey(TextKey::Paragraphs(
        {{"hero.talenttree.reset.message", emblems}, TextKey::Format("hero.talenttree.reset.tax", shareKept)}));

    // The hero's id and the callback are captured by value and the dialog itself is not captured,
    // because this runs after the dialog has been closed.
    const auto reset = [&manager, ownedHeroId, onTreeReset](bool payWithToken) {
        manager.ProgressManager().ResetTalentTree(ownedHeroId, payWithToken);
        Fire(onTreeReset);
    };
    Part<GenericButton>("Buttons/Cancel").OnClick = [this] { Close(); };
    Part<GenericButton>("Buttons/Gems")
        .SetContents({"hero.talenttree.reset", CommonIcons::GetResourceIcon(ResourceType::Gold), L(price)});
    Part<GenericButton>("Buttons/Gems").OnClick = manager.CloseThen([&manager, ownedHeroId, price, reset] {
        // Progress is read again at the tap, since the gems or the tree may have changed while the
        // dialog was open.
        const OperationResult verdict =
            manager.ProgressManager().CurrentProgress().Heroes->CanResetTalentTree(ownedHeroId, false);
        if (verdict == OperationResult::NotEnoughGems) ShowOutOfGoldDialog(manager);
        if (verdict == OperationResult::Ok)
            ShowConsumeGoldConfirmationDialog(manager, price, [reset] { reset(false); });
    });

    const std::string token = InventoryConfiguration::HeroTalentsResetTokenItemId;
    const int32_t tokens = progress.Inventory->GetItemAmount(token);
    _contents->Find("Tokens")->SetActive(tokens > 0);
    Frame().SetSize(tokens > 0 ? DialogSize::MediumThin : DialogSize::Default);
    // Without a token the section is hidden, so its picture, amount and button are left unfilled.
    if (tokens < 1) return;
    const SpriteRef picture = manager.Configurations().ItemsConfiguration().GetImage(token);
    Part<engine::Image>("Tokens/Picture").SetSprite(picture);
    Part<StyledText>("Tokens/Amount").SetText(std::to_string(tokens));
    Part<GenericButton>("Tokens/Use").SetContents({"hero.talenttree.usetoken", picture, L(1)});
    Part<GenericButton>("Tokens/Use").OnClick = manager.CloseThen([reset] { reset(true); });
}

}  // namespace morvik
