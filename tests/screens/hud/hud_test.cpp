/*
 * Tests the display that lies over the game and the small screens near it: resource bars, fades,
 * adverts, marks on new items, tooltips, settings and name entry. The fixture starts a game for
 * each test, text steps drive its screens, and the helpers reach into the same running game. Two
 * amounts matter throughout the reward tests: the true state, which a donation changes at once,
 * and the visible progress, which lags behind by whatever is held in reserve.
 */
#include <gtest/gtest.h>

#include "client/content/localisation/language.h"
#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/registry.h"
#include "client/services/entity_highlight_manager.h"
#include "client/services/feature_status.h"
#include "client/services/user_settings.h"
#include "devtools/tours/screen_steps.h"
#include "engine/device/preferences.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "net/messages/player_messages.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/configuration/character_stats.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "screens/battle/openers.h"
#include "screens/battle/results/resource_gauge.h"
#include "screens/hud/overlay_controller.h"
#include "tests/played_game.h"
#include "ui/presentation/resources/resource_bar.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/validated_input_dialog.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"

namespace morvik {
namespace {

class HudTest : public PlayedGameTest {
protected:
    // The first steps run before Start because they settle what is started, such as which player
    // the server holds.
    explicit HudTest(const std::string& firstSteps = "") {
        Play(firstSteps);
        Start();
    }
    // The answers are static and would otherwise carry one test's tutorial or alliance into the
    // next.
    ~HudTest() override {
        FeatureStatus::Tutorial.Answer = {};
        FeatureStatus::Alliance.Answer = {};
    }

    static ActivityManager& Screens() { return ScreensOfTour(); }
    static OverlayController& Hud() { return Screens().OverlayController(); }
    static const GameProgress& State() { return Screens().ProgressManager().CurrentProgress(); }
    static VisibleProgress& Visible() { return Screens().ProgressManager().VisibleProgress(); }
    static Vector2 PlaceOf(const char* path) { return Hud().Owner().Find(path)->Transform().AnchoredPosition(); }
    static std::string TextOf(const engine::Object& object) {
        return object.GetInDescendants<StyledText>()->ShownText();
    }
};

class VeteranHudTest : public HudTest {
protected:
    VeteranHudTest() : HudTest("server player veteran; ") {}
};

TEST_F(HudTest, ARewardIsHeldBackUntilItLands) {
    const int32_t gems = State().Gold;
    Play("server donate gems 100; expect state gold == " + std::to_string(gems + 100));
    std::vector<int32_t> deltas;
    // Subscribed after the donation, so that only changes made by the reserve are recorded.
    const Subscription told =
        Visible().OnGoldChanged.Subscribe([&](const auto& change) { deltas.push_back(change.Delta); });
    // Holding back 100 returns the shown amount to the old one. An update states what is still
    // held, not what is let go: 30 left shows 70 more, and ReleaseAll adds the last 30. The
    // neighbouring slot was not handed out, so updating it changes nothing.
    const int32_t slot = Visible().GetGemReserveSlot(100);
    EXPECT_EQ(TextOf(Hud().GemsResourceBar().Owner()), std::to_string(gems));
    Visible().UpdateGemReserve(slot, 30);
    Visible().UpdateGemReserve(slot + 1, 5);
    EXPECT_EQ(Visible().Gems(), gems + 70);
    Visible().ReleaseAll();
    EXPECT_EQ(deltas, (std::vector{-100, 70, 30}));
    EXPECT_EQ(TextOf(Hud().GemsResourceBar().Owner()), std::to_string(gems + 100));
}

TEST_F(HudTest, NoMoreFoodIsHeldBackThanTheStorageTook) {
    const int32_t before = State().Food, capacity = State().Base->GetStorageCapacity(ResourceType::Food);
    Play("server donate food 9000000; expect state food == " + std::to_string(capacity));
    // The storage took only capacity - before of the donation. Holding back the full 9000000 would
    // show less food than the player had to begin with.
    Visible().GetFoodReserveSlot(9000000);
    EXPECT_EQ(Visible().Food(), before);
}

TEST_F(HudTest, RewardsFlyToTheLatestBarThatIsShown) {
    const auto target = [] {
        return static_cast<ResourceBar*>(ResourceBar::GetAnimationTarget(ResourceType::Trophies));
    };
    EXPECT_EQ(target(), nullptr);
    std::vector<engine::Object*> bars;
    for (int i = 0; i < 3; i++) {
        bars.push_back(&ResourceBar::Make(Screens().DialogsTransform(), ResourceType::Trophies));
        bars.back()->SetActive(true);
    }
    // With bar 1 hidden, bar 2 is the latest shown; once it is destroyed the search passes over
    // bar 1 to bar 0. At the end bar 0 is hidden too, but as the last one left it is still the
    // target rather than null.
    bars[1]->SetActive(false);
    EXPECT_EQ(&target()->Owner(), bars[2]);
    bars[2]->Destroy();
    EXPECT_EQ(&target()->Owner(), bars[0]);
    bars[1]->Destroy();
    bars[0]->SetActive(false);
    EXPECT_EQ(&target()->Owner(), bars[0]);
}

TEST_F(HudTest, ABarStaysDisabledOverTicksAndACostIsColoured) {
    engine::Object& object = ResourceBar::Make(Screens().DialogsTransform(), ResourceType::PveEnergy);
    object.SetActive(true);
    object.Get<ResourceBar>()->SetDisabled(true);
    // Time has to pass here, because a later refresh of the bar must not bring back the true
    // amount while it is disabled.
    Play("wait 2");
    EXPECT_EQ(TextOf(object), "0/" + std::to_string(State().PveEnergy.MaxCapacity()));

    ResourceCount& count = engine::Object::Create("Cost", &Screens().DialogsTransform()).Add<ResourceCount>();
    // Owning exactly the cost is enough, and one more than that is not. A cost of 0 keeps the
    // default colour.
    for (const auto& [cost, color] : {std::pair{0, TextColor::Default},
                                      {State().Gold, TextColor::ResourceAvailable},
                                      {State().Gold + 1, TextColor::ResourceUnavailable}}) {
        count.Configure(ResourceType::Gold, cost, true);
        EXPECT_EQ(count.Count().Color(), color) << cost;
    }
    // Thousands are cut off, not rounded: 12999 gives 12K, not 13K.
    count.Configure(ResourceType::Food, 12999, false, true);
    EXPECT_EQ(count.Count().ShownText(), "+12K");
}

TEST_F(HudTest, TheOnboardingRevealsTheButtonsOneByOne) {
    const auto& steps = Screens().Configurations().TutorialFlowConfiguration().OnboardingSteps;
    const auto at = [&](std::string_view id) {
        const auto step = std::find_if(steps.begin(), steps.end(), [id](const auto& one) { return one.Id == id; });
        // The answer holds a copy of the index because it stays in place after this function has
        // returned. The event fired next makes the buttons take up the new step.
        FeatureStatus::Tutorial.Answer = [index = static_cast<int32_t>(step - steps.begin())] {
            return TutorialStatus{true, index};
        };
        FeatureStatus::StartedTutorialStep.Fire();
        std::string shown;
        for (engine::Transform* button :
             {&Hud().MissionsButton(), &Hud().NavigationButton(), &Hud().RosterButton(), &Hud().InboxButton()}) {
            // A visible button adds the first letter of its object's name, so M--- means that only
            // the missions button shows.
            shown += button->Owner().Get<IconButton>()->IsVisible() ? button->Owner().Name()[0] : '-';
        }
        return shown;
    };
    EXPECT_EQ(at(TutorialSteps::OnboardingFirstStep), "----");
    EXPECT_EQ(at(TutorialSteps::MissionsOpenMenu), "M---");
    EXPECT_EQ(at(TutorialSteps::Battle12Menu), "MN--");
    EXPECT_EQ(at(TutorialSteps::OpenHeroRoster), "MNR-");
    Play("expect gone Energies");
}

TEST_F(HudTest, OneFadeRunsAtATimeAndOutlivesAHiddenHud) {
    int opened = 0;
    // Takes the display away and brings it back during the fade, which must still run to its end.
    // The counter tells how many fades got this far.
    const auto open = [&] {
        opened++;
        Screens().SetOverlayLayout(OverlayLayoutMode::None);
        Screens().SetOverlayLayout(OverlayLayoutMode::MapWorld);
    };
    Hud().FadeTransition(open, {}, {.NavigationButton = true, .SummonAndSeasonButtons = true});
    // Requested while the first fade is running, so it is dropped and its callback is not called.
    Hud().FadeTransition(open, {}, {});
    Play("expect see InputBlocker; wait 1; expect gone LastPicture; expect gone InputBlocker");
    EXPECT_EQ(opened, 1);
    EXPECT_FALSE(Hud().IsFadeTransitionRunning());
    EXPECT_EQ(PlaceOf("Navigation"), (Vector2{0, 15}));
    EXPECT_EQ(PlaceOf("Left"), (Vector2{-230, 420}));

    Screens().SetOverlayLayout(OverlayLayoutMode::MapProvince);
    // Leaving is animated: the corner is still in place right after the change and has moved 850
    // to the right a second later. Its return for QuestsProvince is immediate.
    EXPECT_EQ(PlaceOf("Corner"), (Vector2{0, -10}));
    Play("wait 1");
    EXPECT_EQ(PlaceOf("Corner"), (Vector2{850, -10}));
    Screens().SetOverlayLayout(OverlayLayoutMode::QuestsProvince);
    EXPECT_EQ(PlaceOf("Corner"), (Vector2{0, -10}));
    EXPECT_EQ(PlaceOf("Corner/Side"), (Vector2{310, -210}));

    Hud().FadeTransition({}, {}, {});
    Play("expect see LastPicture; wait 1; expect gone LastPicture");
}

TEST_F(HudTest, TheUpdateReminderComparesVersionsByNumber) {
    _game->Allow("Max Version to show Update Out");
    // As text, 100.0 would sort before 51, but by number it is newer. The fourth number counts as
    // well: 917 is newer than the running game and 915 is not. Empty, one-part and malformed texts
    // give false.
    const std::pair<const char*, bool> cases[] = {{"", false},     {"51.1.0", true},     {"51.0.99", false},
                                                  {"100.0", true}, {"51.1.0.917", true}, {"51.1.0.915", false},
                                                  {"52.x", false}, {"52", false},        {"52.1.", false}};
    for (const auto& [version, older] : cases) EXPECT_EQ(OverlayRules::IsOlderVersion(version), older) << version;
}

TEST_F(VeteranHudTest, TheAllianceAdvertReturnsDailyForTwoWeeksAndThenWeekly) {
    constexpr int64_t Day = 86400;
    // Two days after a tap the advert is back for a player of 10 days, but one of 20 days has to
    // wait for the seventh, which already counts. Being in an alliance rules it out altogether.
    const auto shown = [](int64_t registeredDaysAgo, int64_t tappedDaysAgo) {
        return OverlayRules::ChooseAdverts(State(), {.JoinAllianceLastSeen = State().Time - tappedDaysAgo * Day,
                                                     .RegistrationTime = State().Time - registeredDaysAgo * Day})
            .JoinAlliance;
    };
    EXPECT_TRUE(shown(10, 2));
    EXPECT_FALSE(shown(20, 2));
    EXPECT_TRUE(shown(20, 7));
    FeatureStatus::Alliance.Answer = [] { return AllianceStatus{.AllianceId = 7}; };
    EXPECT_FALSE(shown(20, 7));
}

TEST_F(HudTest, NewItemsAreMarkedOnceAndKeptOverARestart) {
    // Looked up anew at each call, so that no reference from before the restart is used after it.
    const auto marks = []() -> EntityHighlightManager& {
        return Registry::GetOnlyIfNoOtherWay<EntityHighlightManager>();
    };
    marks().Clear(EntityType::Item);
    Play("server donate weaponParts 1; wait 3; restart; expect see BootCanvas; expect started");
    const std::string item = State().Inventory->GetItems(ItemType::WeaponPart).at(0)->Id;
    EXPECT_TRUE(marks().IsNew(EntityType::Item, item));
    EXPECT_FALSE(marks().IsNew(EntityType::HeroWithCostume, item));

    marks().Clear(EntityType::Item);
    // The mark is cleared but the item is still owned. More of the same raises the amount and
    // brings no mark back, since the item is no longer new.
    const int32_t owned = State().Inventory->GetItemAmount(item);
    Play("server donate weaponParts 1; wait 3");
    EXPECT_GT(State().Inventory->GetItemAmount(item), owned);
    EXPECT_FALSE(marks().Contains(EntityType::Item, item));
}

TEST_F(HudTest, MarksFromBeforeTheLoginJoinThoseOfThatPlayer) {
    engine::Preferences& preferences = engine::Preferences::Current();
    // The inner key is the table's name followed by the player's id, here marks and abc. What was
    // added before the login joins the saved entries of the first player loaded and is written
    // back with them; it does not pass on to the next player.
    preferences.SetString("marks", R"({"marksabc":{"old":2}})");
    SavedEntityToCount table("marks");
    table.Add("early", 0);
    table.Load("abc");
    EXPECT_EQ(preferences.GetString("marks"), R"({"marksabc":{"old":2,"early":0}})");
    table.Load("another");
    EXPECT_EQ(table.Count(), 0);

    // Text that is not valid JSON leaves the table empty instead of failing the load.
    preferences.SetString("broken", "{");
    SavedEntityToCount broken("broken");
    broken.Load("abc");
    EXPECT_EQ(broken.Count(), 0);
}

TEST_F(HudTest, AGaugeStartsAgainAtANewLevelAndASkippedOneEndsFull) {
    ResourceGauge& gauge = engine::Assets::Load<engine::Template>("templates/battle/results/gauge")
                               ->Instantiate<ResourceGauge>(&Screens().DialogsTransform());
    const engine::Slider& bar = *gauge.Owner().GetInDescendants<engine::Slider>();
    // The gain of 100 is split where the level ends: from 50 to 100 of 100, then from 0 to 50 of
    // 200. The checks fall about halfway through each part, at 75 and 25, and the tolerance of 4
    // allows for frame times.
    BehaviourExtension::StartTask(gauge, gauge.CountUp(0, 100, "", {50, 100}, {50, 200}));
    Play("wait 0.9");
    EXPECT_EQ(bar.Maximum(), 100);
    EXPECT_NEAR(bar.Value(), 75, 4);
    Play("wait 1");
    EXPECT_EQ(bar.Maximum(), 200);
    EXPECT_NEAR(bar.Value(), 25, 4);
    Play("wait 1");

    // Killed as soon as it starts, the count must still leave its end state behind.
    BehaviourExtension::StartTask(gauge, gauge.CountUp(5, 900, "", {100, 1000}, {1000, 1000}))->Kill();
    EXPECT_EQ(bar.Value(), 1000);
    EXPECT_TRUE(gauge.Owner().Find("Full")->Active());
}

TEST_F(HudTest, ANewLevelShowsNoGiftsOfTheOneBefore) {
    const ProgressionConfiguration& levels = *State().Config->Progression;
    // The order matters: level 10 has a gift at [2] and 11 has none, so a gift left over from 10
    // would be seen at 11.
    for (const int32_t level : {10, 11}) {
        StartLevelUpActivity(Screens(),
                             std::make_shared<LevelUpEvent>(level, levels.GetLevelConfiguration(level - 1),
                                                            levels.GetLevelConfiguration(level)),
                             [] { Screens().ResumeParentActivity(); });
        Play("expect top LevelUp; wait 1");
        Play(level == 10 ? "expect see Gifts/:GridItem[2]" : "expect gone Gifts/:GridItem[2]");
        Play("tap :LevelUpViewController/Continue; expect gone :LevelUpViewController");
    }
}

TEST_F(HudTest, EveryShippedFamilyStatAndStagePropertyIsExplainedInWords) {
    const auto config = State().Config;
    engine::Transform& target = Hud().GemsResourceBar();
    std::string missing;
    // Collects the keys that have no text over the whole test, so that the last check names them
    // all at once.
    const Subscription misses = Language::TextMissing.Subscribe([&](const std::string& key) { missing += key + " "; });
    const auto check = [&](const std::string& what) {
        SCOPED_TRACE(what);
        Play("expect see InformationBox");
        for (StyledText* text : _tour->WaitFor("InformationBox").GetAllInDescendants<StyledText>()) {
            if (!text->IsActive()) continue;
            // A brace in the shown text is a placeholder that was not filled in.
            EXPECT_EQ(text->ShownText().find_first_of("{}"), std::string::npos) << text->ShownText();
        }
        Screens().HideInformationBox();
        // The old box has to be gone first, or the next check could find it again and read the
        // wrong text.
        Play("expect gone InformationBox");
    };
    OrderedSet<std::string> told;
    for (const auto& [id, hero] : config->Battle->Heroes) {
        for (const std::string& family : hero->Families) {
            // Add gives false for a family already seen. The special and class tooltips stand
            // behind the same condition, so a hero's are shown only when it brings in a new
            // family.
            if (!told.Add(family)) continue;
            ShowHeroFamilyTooltip(Screens(), family, *hero, nullptr, *config, target);
            check(family);
            ShowSpecialTooltip(Screens(), target, *config, HeroDefinition::BasicHeroWithId(id), *hero);
            check(id);
            ShowClassTooltip(Screens(), *config, HeroDefinition::BasicHeroWithId(id), target);
            check(id);
        }
    }
    for (const auto& [id, weapon] : config->Battle->Weapons) {
        if (!weapon->HasFamily()) continue;
        ShowWeaponFamilyTooltip(Screens(), weapon->Family, *weapon, nullptr, *config, target);
        check(id);
    }
    for (const auto& [id, property] : config->Battle->LevelProperties) {
        ShowStagePropertyInformationBox(Screens(), target, *property);
        check(id);
    }
    // Starts at 1, which leaves out the stat of value 0. A stat placed after ArmorPiercing would
    // not be reached.
    for (int32_t stat = 1; stat <= static_cast<int32_t>(CharacterStat::ArmorPiercing); stat++) {
        ShowStatInfo(Screens(), static_cast<CharacterStat>(stat), target, true);
        check("stat");
    }
    // With an empty configuration the loops would check nothing and still pass; this catches it.
    EXPECT_GE(told.Count(), 4);
    EXPECT_EQ(missing, "");
}

TEST_F(HudTest, OnlySwitchingTheColourBlindModeOnAsksFirst) {
    // A reference to the live setting: the checks see what Save has stored, and the 4 written
    // below is what the dialog opens with.
    int32_t& mode = UserSettings::Settings().ColorBlindMode;
    Play("open colours; tap Tritanopia; tap Save; tap \"~CANCEL\"; expect top Base");
    EXPECT_EQ(mode, 0);
    Play("open colours; tap Tritanopia; tap Save; tap \"~YES\"; expect top Base");
    EXPECT_EQ(mode, 5);
    mode = 4;
    // A mode is already on, so saving it again goes through without a question, and so does
    // turning it off afterwards.
    Play("open colours; expect see Protanopia/Checkmark; tap Save; expect top Base");
    EXPECT_EQ(mode, 4);
    Play("open colours; tap Off; tap Save; expect top Base");
    EXPECT_EQ(mode, 0);
}

// The test is its server.
class AskingNameDialog : public ValidatedInputDialog {
public:
    // Confirmed is appended to, so a name confirmed twice would show up doubled.
    std::string Asked, Confirmed;
    // CheckName fills both callbacks. Calling one before the dialog has asked throws, as any empty
    // std::function does.
    std::function<void(const CheckNameResponse&)> OnAnswer;
    std::function<void()> Fail;

    std::string TrackingId() const override { return "AskingName"; }
    void Write(const std::string& name) {
        InputField().SetText(name);
        OnInputModified();
    }
    void Answer(std::optional<std::string> error = {}) {
        CheckNameResponse response;
        response.Name = Asked;
        response.Error = std::move(error);
        OnAnswer(response);
    }

protected:
    std::string InitialInput() const override { return "Kim"; }
    void OnConfirm() override { Confirmed += LastValidInput; }
    // Keeps the question and its callbacks instead of sending anything, so the test decides when
    // the dialog hears back and with what. A new question replaces the callbacks of the one
    // before.
    void CheckName(const std::string& name, std::function<void(const CheckNameResponse&)> onAnswer,
                   std::function<void()> onFailure) override {
        Asked = name;
        OnAnswer = std::move(onAnswer);
        Fail = std::move(onFailure);
    }

    COMPONENT(AskingNameDialog, ValidatedInputDialog)
};
COMPONENT_FIELDS(AskingNameDialog) = {};

TEST_F(HudTest, OnlyAnAcceptedNameIsConfirmedAndOnlyByAPress) {
    // The template names this component, so it must be registered before the text is read.
    engine::ComponentType::Register<AskingNameDialog>();
    const auto body = engine::Template::FromText(R"(Dialog < templates/ui/name_dialog
    : AskingNameDialog inputField=Frame/Contents/Input confirmButton=Frame/Contents/Confirm
                       invalidIcon=Frame/Contents/Invalid validating=Frame/Contents/Validating
)",
                                                 "test.tree");
    AskingNameDialog& dialog = body->Instantiate<AskingNameDialog>(&Screens().DialogsTransform());
    dialog.Configure();
    Screens().ShowDialogWithoutButtons("common.confirm", dialog, DialogType::Normal);
    // The typing continues the initial Kim, and the two spaces at the end are cut off before the
    // name is checked.
    Play("wait 0.5; type \"berly  \" return; wait 0.2");
    EXPECT_EQ(dialog.Asked, "Kimberly");
    dialog.Answer("too_long");
    Play("expect see \"~at most 24\"; tap \"~OK\"; expect see Invalid");

    // A press whose check has failed is forgotten, and so is the refusal before it.
    dialog.Write("Sam");
    dialog.Confirm();
    dialog.Fail();
    dialog.Write("Kimberly");
    dialog.ValidateInput("Kimberly");
    EXPECT_EQ(dialog.Asked, "Kimberly");
    dialog.Answer();
    EXPECT_EQ(dialog.Confirmed, "");

    // This time the press comes before the answer: it waits for the check, and the acceptance then
    // confirms the name without a second press.
    dialog.Write("Robin");
    dialog.Confirm();
    dialog.Answer();
    EXPECT_EQ(dialog.Confirmed, "Robin");
}

}  // namespace
}  // namespace morvik
