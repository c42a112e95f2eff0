/*
 * Covers deep links, accounts and support from parsing a link to recovering a lost game.
 * AccountsTest replaces the platform services, then builds a game with its own server and a tour
 * that plays scripted steps on it. Server rules are tested by sending messages from SecondClient
 * objects, screens by Play, and some tests mix both to change something on the server while a
 * dialog is open. Most tests call Start first; those about what happens before the game has
 * started act earlier.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "app/registered_types.h"
#include "client/runtime/registry.h"
#include "client/services/feature_status.h"
#include "client/services/links/deep_link_manager.h"
#include "client/services/support/helpshift_manager.h"
#include "client/services/tracking/tracking_manager.h"
#include "client/session/server_settings.h"
#include "core/json/json_text.h"
#include "core/support/files.h"
#include "core/support/sign_in_proof.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/second_client.h"
#include "devtools/tours/tour.h"
#include "engine/device/device.h"
#include "engine/services/game_service.h"
#include "engine/services/services.h"
#include "engine/services/social_network.h"
#include "engine/services/support.h"
#include "net/messages/account_messages.h"
#include "net/messages/player_messages.h"
#include "rules/social/invites/virality_operations.h"
#include "rules/social/invites/virality_state.h"
#include "screens/options/accounts/facebook_login_helper.h"
#include "screens/options/accounts/social_login_helper.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/popups/popup_manager.h"

namespace morvik {
namespace {

TEST(DeepLinkTest, OnlyTheListedLinksMatch) {
    using enum DeepLinkType;
    // An invite code has seven characters. Six are too few, and of 12345678 the first seven are
    // taken. A link may sit percent-encoded inside another address, where whatever follows the
    // code is dropped. If a text holds several links, a complete invite wins over an earlier goto,
    // and the invite with the short code x is passed over.
    const std::tuple<const char*, DeepLinkType, const char*> cases[] = {
        {"gridmorvik://invite/aB3dE6g", Invite, "aB3dE6g"},
        {"https://x.example/?link=gridmorvik%3A%2F%2Finvite%2FaB3dE6g;rm%20-rf", Invite, "aB3dE6g"},
        {"gridmorvik://invite/aB3dE6", None, ""},
        {"gridmorvik://invite/../../etc", None, ""},
        {"gridmorvik://goto/base gridmorvik://invite/x gridmorvik://invite/12345678", Invite, "1234567"},
        {"gridmorvik://goto/base?x=1", GoToBaseNoPopups, ""},
        {"gridmorvik://offer/special-day", ShowActiveSpecialDayOffer, ""},
        {"gridmorvik://popup/second-event-started", ShowSecondActiveEventPopup, ""},
        {"other://goto/base", None, ""},
        {"%", None, ""},
    };
    for (const auto& [url, type, data] : cases) {
        const DeepLink link(url);
        EXPECT_EQ(link.Type, type) << url;
        EXPECT_EQ(link.Data.value_or(""), data) << url;
    }
}

class AccountsTest : public testing::Test {
protected:
    AccountsTest() {
        RegisterAllTypes();
        // The services must be replaced before the game is built, so that the game meets the
        // substitutes from its first moment. The tour comes last because it works on the game.
        engine::Services::Use(engine::Services::StandIns());
        engine::StandIn::TakeCalls();
        _game.emplace(FastGame::Settings{.CanDraw = false});
        _tour.emplace(*_game, "");
    }
    // Takes things down in the reverse order, the tour before the game it works on. Fresh services
    // at the end keep settings such as a failing sign-in result from reaching the next test.
    ~AccountsTest() override {
        _tour.reset();
        _game.reset();
        engine::Services::Use(engine::Services::StandIns());
    }

    void Play(const std::string& steps) { _tour->RunText(steps, "test"); }
    // Works for a first start and for later ones, because the terms are accepted only if their
    // dialog shows up.
    void Start() { Play("until started do if see :TermsOfServiceDialog do tap Accept"); }
    template <class T>
    static T& Service() {
        return Registry::Instance().Get<T>();
    }
    static engine::GameServiceStandIn& GameService() {
        return dynamic_cast<engine::GameServiceStandIn&>(*engine::Services::Current().Game);
    }
    bool Logged(const std::string& text) const {
        for (const std::string& line : _game->Log) {
            if (line.find(text) != line.npos) return true;
        }
        return false;
    }

    // Sends a request and returns the answer of the wanted type, or nothing if none came. Tests
    // use the missing answer as the sign of a refusal.
    template <class Response>
    static std::optional<Response> TryToAsk(SecondClient& client, const ClientToServerMessage& request) {
        std::optional<Response> answer;
        // Listening starts before the request goes out and ends with the function. Messages of
        // other types are passed over, and if several of the wanted type arrive, the last one
        // stays.
        const Subscription listening = client.OnMessage.Subscribe([&](const ServerToClientMessage& message) {
            if (const auto* response = dynamic_cast<const Response*>(&message)) answer = *response;
        });
        client.Send(request);
        client.Receive();
        return answer;
    }
    template <class Response>
    static Response Ask(SecondClient& client, const ClientToServerMessage& request) {
        // Throws when no answer came, so a test that counts on one fails here instead of going on
        // with an empty response.
        return TryToAsk<Response>(client, request).value();
    }
    static std::string Redeem(SecondClient& client, const std::string& code) {
        ConfirmTransferRequest request;
        request.TransferCode = code;
        // A response without a reason for failure counts as success and is shown as done.
        return Ask<ConfirmTransferResponse>(client, request).FailureReason.value_or("done");
    }

    std::optional<FastGame> _game;
    std::optional<Tour> _tour;
};

TEST_F(AccountsTest, ATransferCodeServesOnceForAnHourAndCannotBeGuessed) {
    SecondClient owner(_game->Server()), taker(_game->Server());
    const auto newCode = [&] { return *Ask<GenerateTransferCodeResponse>(owner, GenerateTransferCodeRequest()).Code; };
    std::string code = newCode();
    EXPECT_EQ(Redeem(owner, code), "own_code");
    // The owner's own attempt did not use up the code, so the taker is refused for its age alone.
    // Exactly 3600 seconds is already too late.
    _game->Skip(3600);
    EXPECT_EQ(Redeem(taker, code), "expired");

    // Ten wrong codes are answered as unknown. After them even a correct, fresh code is refused,
    // which stops anyone from trying codes in a row.
    for (int i = 0; i < 10; i++) EXPECT_EQ(Redeem(taker, "000000"), "unknown_code");
    EXPECT_EQ(Redeem(taker, newCode()), "too_many_tries");
    _game->Skip(3600);
    // The hour that lifts the block also ends the earlier code, so a new one is needed.
    code = newCode();
    EXPECT_EQ(Redeem(taker, code), "done");
    // A code that has been used is forgotten, and the answer is the same as for one that never
    // existed.
    EXPECT_EQ(Redeem(taker, code), "unknown_code");
}

TEST_F(AccountsTest, NobodyInvitesHimselfAndTheFirstInviterStays) {
    SecondClient first(_game->Server()), second(_game->Server()), guest(_game->Server());
    const auto enter = [&](SecondClient& client, SecondClient& inviter) {
        const auto operation = std::make_shared<ValidateInviteCodeOperation>();
        // The inviter asks for a code and the client enters it. The returned id is the inviter
        // that the server holds for this client afterwards, which may differ from the one whose
        // code was entered.
        operation->InviteCode = Ask<GenerateFriendCodeResponse>(inviter, GenerateFriendCodeRequest()).Code;
        return dynamic_cast<ValidateInviteResponse&>(*client.Do(operation)).InviteSenderId;
    };
    EXPECT_EQ(enter(guest, guest), "");
    EXPECT_EQ(enter(guest, first), first.PlayerId);
    // The code of the second inviter does not replace the first, so the answer still names the
    // first.
    EXPECT_EQ(enter(guest, second), first.PlayerId);
}

TEST_F(AccountsTest, AnImportBringsTheAccountAndLeavesNoCodeInTheLog) {
    Start();
    // A new game starts with 300, so 777 more make 1077. After the import, this sum shows that the
    // other account has arrived and not a new game.
    Play("server donate gems 777; expect state gold == 1077; wait 2");
    const std::string code = _game->Server().Command("import-code");
    Play("device beta");
    Start();
    Play("open import; tap Input; type " + code + " return; tap :ImportProgressFromProductionDialog/Import");
    Play("expect state gold == 1077; expect started");
    // Whoever has the code can bring over the account, so it must not appear in any line of the
    // log.
    EXPECT_FALSE(Logged(code));
}

TEST_F(AccountsTest, ASilentSignInThatFailsIsTriedOnceMoreAndThenTold) {
    // Set before the game gets going, so the sign-in at the start meets the error. The script
    // names the call twice, once for the first try and once for the repetition.
    GameService().Result = engine::SignInResult::InternalError;
    Play("expect see \"~Sign-in failed\"; expect asked GameService.SignIn; expect asked GameService.SignIn");
    EXPECT_FALSE(Service<SocialLoginHelper>().LoggingIn());
    GameService().Result = engine::SignInResult::Success;
    Play("tap \"~TRY AGAIN\"; expect log \"account linked\"");
    Start();
    EXPECT_TRUE(Service<SocialLoginHelper>().IsLoggedIn());
    EXPECT_FALSE(Logged(GameService().LastServerCode));
}

TEST_F(AccountsTest, OnlyAFreshProofOfThatVeryIdentitySignsIn) {
    using namespace SignInProof;
    SecondClient owner(_game->Server()), thief(_game->Server());
    // Reports whether the server accepts this proof for this identity. ConfirmSwitch is set in
    // advance, so a question about changing accounts does not get in the way of the check.
    const auto isTaken = [](SecondClient& client, const std::string& code, const std::string& identity = "ann") {
        SocialLoginRequest request;
        request.SocialLogin = SocialCredentials(identity, "Ann");
        request.SocialLogin.GoogleAuthCode = code;
        request.ConfirmSwitch = true;
        return TryToAsk<SocialLoginResponse>(client, request).has_value();
    };
    const std::string used = Issue(SignInProof::GameService, "ann");
    EXPECT_TRUE(isTaken(owner, used));
    // The same identity is tried with a proof that was already used, an altered one, plain text,
    // nothing, a proof for another identity and one issued for another service. None of them may
    // be accepted.
    for (const std::string& code : {used, "1" + used, std::string("code"), std::string(),
                                    Issue(SignInProof::GameService, "bob"), Issue(SocialNetwork, "ann")}) {
        EXPECT_FALSE(isTaken(thief, code)) << code;
    }
    const std::string endless(100'000, 'a');  // it would be kept for good
    // The proof is issued for this very identity, so its length is what is left to refuse it.
    EXPECT_FALSE(isTaken(thief, Issue(SignInProof::GameService, endless), endless));

    FacebookLoginRequest request;
    request.Id = "ann";
    // The token is properly issued for this network but names bob, while the request claims to be
    // ann. The two must agree.
    request.AuthToken = Issue(SocialNetwork, "bob");
    EXPECT_FALSE(TryToAsk<FacebookLoginOkResponse>(thief, request).has_value());
}

TEST_F(AccountsTest, AnotherPersonsSignInOffersNobodyElsesGame) {
    Start();
    // Moves to another device and another identity, so the second login belongs to a different
    // person. It must link that person's own account instead of offering the first one's game.
    Play("open options; tap GameService/Button; expect log \"account linked\"; device second; identity 1");
    Start();
    Play("open options; tap GameService/Button; expect log \"account linked\"; expect see \"~Player Two\"");
}

TEST_F(AccountsTest, LoginsThatFailHalfWayAreTold) {
    Start();
    // The sign-in on the device still works but brings no code that the server could check. The
    // button must go back to its first state.
    GameService().GivesServerCodes = false;
    Play("open options; tap GameService/Button; expect see \"~Sign-in failed\"; tap \"~CANCEL\"");
    Play("expect text GameService/Button == \"SIGN IN\"");

    // Holds back the answer of the network, so that the key can be changed between the tap and the
    // server's check of the token.
    engine::StandIn::HoldAnswers(true);
    Play("tap Network/Button; tap :FacebookConnectDialog/Connect");
    // The text matters only by differing from the key that signed the token, so the check on the
    // server must fail.
    setenv("MORVIK_SIGN_IN_KEY", "not the one that has signed the token", 1);
    engine::StandIn::HoldAnswers(false);
    _game->Run(1);
    // Taken back once the held answer has been handled, as the environment belongs to the whole
    // process and would reach later tests.
    unsetenv("MORVIK_SIGN_IN_KEY");
    Play("expect see \"~could not check your login\"; tap \"~OK\"; expect text Network/Button == CONNECT");
    EXPECT_FALSE(engine::Services::Current().Social->LoggedIn()) << "the next start would fail in the same way";
}

TEST_F(AccountsTest, ASignInThatTheAppMakesByItselfEndsNoSession) {
    Start();
    SocialCredentials refused("ann", "Ann");
    refused.GoogleAuthCode = "no proof";
    // The refusal is only logged. Base must still be on top a second later, with no error dialog
    // over it.
    Service<SocialLoginHelper>().SendSocialLoginRequest(refused, false);
    Play("expect log \"social login refused\"; wait 1; expect top Base");
}

TEST_F(AccountsTest, ALoginToTheNetworkOutlastsACutLine) {
    Start();
    // The server goes down after the connect dialog is open but before the login is sent, so the
    // request must wait and go through once the server is back.
    Play("wait 1; open options; tap Network/Button; server stop; tap :FacebookConnectDialog/Connect; wait 1");
    Play("server start; expect see \"~Connected as\"");
}

TEST_F(AccountsTest, ACodeThatEndsBeforeItsConfirmationChangesNothing) {
    SecondClient owner(_game->Server());
    const auto newCode = [&] { return *Ask<GenerateTransferCodeResponse>(owner, GenerateTransferCodeRequest()).Code; };
    Start();
    Play("open options; tap Transfer/Button; tap Tabs/Take; tap Taking/Input; type " + newCode() + " return");
    Play("tap Next; tap Confirm");
    // A new code for the same owner ends the one already typed, while the taker still has the last
    // question open. The answer is therefore that the code is unknown, and Cancel leads back to
    // the options.
    newCode();
    Play("tap \"~YES\"; expect see \"~We do not know\"; tap \"~OK\"; tap Cancel; expect top Options");
}

TEST_F(AccountsTest, WhoKeepsHisOwnAccountIsNotAskedAtEachStart) {
    Start();
    Play("identity 0; server donate gems 777; open options; tap GameService/Button; expect log \"account linked\"");
    // The same identity on a second device meets the account linked on the first. That leads to
    // the question of switching, which the player answers with Keep.
    Play("device second; identity 0");
    Start();
    Play("open options; tap GameService/Button; expect log \"account switch\"; back; tap Keep; expect top Options");
    // The server reports the other account again after the restart, as the log shows, but no
    // dialog may cover Base, and the player's own game with 300 stays.
    Play("restart; expect started; expect log \"account switch\"; wait 1; expect top Base; expect state gold == 300");
}

TEST_F(AccountsTest, AGameThatTheServerHasLostGoesOnFromWhatTheDeviceHolds) {
    Start();
    // Stops the server before writing, so that it neither holds the files nor saves over them. A
    // lone brace is broken JSON, so each file directly in the server's folder becomes unreadable.
    const auto loseTheGame = [&] {
        Play("quit; server stop; allow damaged");
        for (const auto& file : std::filesystem::directory_iterator(engine::Folders::Private() + "/server")) {
            if (file.is_regular_file()) WriteFile(file.path(), "{");
        }
        Play("server start");
    };
    Play("server donate gems 777; expect state gold == 1077");
    loseTheGame();
    Start();
    // The second start shows that the game has been restored lastingly and not just for the
    // session that brought it back.
    Play("expect state gold == 1077; restart; expect started; expect state gold == 1077");

    // Another server does not take a client's word for it. A new game begins there only when the player wants it.
    loseTheGame();
    ServerSettings::Current().IsOwn = false;
    Play("allow \"Session error\"; expect see \"~No game found\"; tap \"~TRY AGAIN\"; wait 1; tap \"~NEW GAME\"");
    Start();
    // The amount of a new game, so nothing of the 1077 on the device was taken over.
    Play("expect state gold == 300");
}

TEST_F(AccountsTest, WithoutTrackingTheNetworksLoginIsLimited) {
    Start();
    Play("wait 1");
    // Has to be set before SignIn, which chooses the kind of login by it. The script then expects
    // the limited login.
    Service<TrackingManager>().DebugCanBeTracked = false;
    FacebookSocialLoginHelper& network = Service<FacebookSocialLoginHelper>();
    network.SignIn();
    Play("expect asked SocialNetwork.LoginLimited; wait 1");
    // Stops the test here if the login failed, because the user read on the next line would not be
    // there.
    ASSERT_EQ(network.CurrentState(), FacebookSocialLoginHelper::State::LoggedIn);
    EXPECT_EQ(network.User->Name, "Player One");
    EXPECT_FALSE(Logged(engine::Services::Current().Social->LimitedToken()->Text));
}

TEST_F(AccountsTest, SupportKnowsThePlayerAndCountsItsAnswers) {
    auto& support = dynamic_cast<engine::SupportStandIn&>(*engine::Services::Current().Support);
    // Set before the start, so that the game finds the two waiting messages when it comes up.
    support.UnreadCount = 2;
    Start();
    EXPECT_EQ(FeatureStatus::UnreadSupportMessages(), 2);
    Service<HelpshiftManager>().OpenSupport();
    // Support gets the level as JSON text in exactly this form, with the number as a string. A new
    // player has level 1.
    EXPECT_EQ(ToJsonText(support.Configuration.GetField("customIssueFields").GetField("player_level")),
              R"({"type":"singleline","value":"1"})");
    Service<HelpshiftManager>().OpenConversation();
    // Opening the conversation counts as having read the answers, so the number falls to zero.
    EXPECT_EQ(FeatureStatus::UnreadSupportMessages(), 0);
}

TEST_F(AccountsTest, WhoIsTooYoungOrBannedReachesSupport) {
    // No Start here, because the age gate comes before the game begins and support must be
    // reachable from there.
    Play("server regime age-gate; tap Accept; tap Under18; tap Question/Continue");
    Play("tap TryAgain/Support; expect asked Support.ShowHelp");
    Play("tap TryAgain/Delete; expect asked \"Support.ShowPage(account-deletion)\"");
    Play("allow banned; server ban server.banned.cheating mail; expect see \"~closed for cheating\"; restart");
    // The message has to come back after the restart, and its support button must work although
    // the player cannot get into the game.
    Play("expect see \"~closed for cheating\"; tap :SimpleDialog/\"~SUPPORT\"; expect asked Support.ShowHelp");
}

TEST_F(AccountsTest, ALinkForcesItsPopupOnlyWhileThereIsSomethingToShow) {
    Play("link gridmorvik://popup/event-started");
    Start();
    // The link is used up although a new player has no event to show. Left in place, it could
    // force a popup at some later moment.
    EXPECT_FALSE(DeepLinkManager::HasRawDeeplinkData());
    EXPECT_FALSE(ScreensOfTour().PopupManager().ForcingPopup());  // too new for events

    Play("server player veteran; device veteran; base-popups on; link gridmorvik://popup/event-started");
    Start();
    EXPECT_TRUE(ScreensOfTour().PopupManager().ForcingPopup());
    Play("tap :EventStartedDialog/~GO; expect top Quest");
    // Forcing ends once the popup has been answered, so it does not hold for the popups that
    // follow.
    EXPECT_FALSE(ScreensOfTour().PopupManager().ForcingPopup());
}

TEST_F(AccountsTest, ALinkToAnOfferOpensIt) {
    Play("server player veteran");
    Start();
    // The days are skipped before the restart, so the start that handles the link already happens
    // at the later date.
    Play("skip 81d; wait 1; restart; offers on; base-popups on; link gridmorvik://offer/calendar");
    Start();
    Play("expect see :CalendarOfferDialog");
}

TEST_F(AccountsTest, ALinkWaitsForTheEndOfATutorial) {
    Play("tutorials on; link gridmorvik://goto/base");
    Start();
    // The link is kept unread while the tutorial runs, unlike in the start without tutorials
    // above, where it is gone at this point.
    EXPECT_TRUE(DeepLinkManager::HasRawDeeplinkData());
    Play("tutorials off");
}

}  // namespace
}  // namespace morvik
