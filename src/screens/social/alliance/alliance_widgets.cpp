/*
 * Fills the alliance widgets from plain data: the header, the form of choices, the rows of
 * alliance lists and the member list. The form works both ways, as Show turns an alliance into
 * selector positions and CopyInto turns the positions back into alliance fields, so the two must
 * agree on every index. The member list keeps its own sorted copy of the members and derives its
 * rows from it, numbering them by their order. A pooled scroll displays those rows and is updated
 * each frame. Names and descriptions written by players pass through DisableMarkup before they are
 * displayed.
 */
#include "screens/social/alliance/alliance_widgets.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/template.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/alliance_configuration.h"
#include "screens/social/alliance/banner/alliance_banner.h"
#include "screens/social/alliance/banner/alliance_banner_creator.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/graphics/presence.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/entry/text_arrow_selector.h"

namespace morvik {

// The last two are injected services rather than parts of the widget, which is why Show calls
// EnsureInjection before it reads them.
COMPONENT_FIELDS(AllianceHeader) = {FIELD(_banner),
                                    FIELD(_country),
                                    FIELD(_name),
                                    FIELD(_description),
                                    FIELD(_leader),
                                    FIELD(_members),
                                    FIELD(_type),
                                    FIELD(_trophiesRequirement),
                                    FIELD(_score),
                                    FIELD(_countryButton),
                                    FIELD(_scoreInfoButton),
                                    INJECT(_activityManager),
                                    INJECT(_allianceManager)};
COMPONENT_FIELDS(AllianceChoicesForm) = {FIELD(_typeSelector), FIELD(_requiredTrophiesSelector),
                                         FIELD(_countrySelector), FIELD(_bannerCreator)};
COMPONENT_FIELDS(AlliancesListEntry) = {
    FIELD(_banner), FIELD(_country),  FIELD(_name),       FIELD(_leader),     FIELD(_members),        FIELD(_type),
    FIELD(_score),  FIELD(_trophies), FIELD(_viewButton), FIELD(_joinButton), FIELD(_scoreInfoButton)};
COMPONENT_FIELDS(AllianceMemberEntry) = {FIELD(_button), FIELD(_avatar), FIELD(_position), FIELD(_name),
                                         FIELD(_rank),   FIELD(_score),  FIELD(_xpLevel),  FIELD(_playerActive)};
COMPONENT_FIELDS(AllianceMembersList) = {FIELD(_scrollRect), FIELD(_waitingIndicator), FIELD(_rowTemplate)};

namespace {

// Works on the object around the label, which must have children named "Icon" and "Locked", as
// both are used without a check. Exactly one is visible: "Icon" for an open alliance, "Locked" for
// every other type.
void ShowLock(StyledText& typeLabel, AllianceType type) {
    engine::Object& fact = *typeLabel.Owner().Parent();
    fact.Find("Icon")->SetActive(type == AllianceType::Open);
    fact.Find("Locked")->SetActive(type != AllianceType::Open);
}

}  // namespace

// Used outside this file's widgets too, so that descriptions get the same alignment, emoji size
// and markup handling wherever they appear.
void ShowAllianceDescription(StyledText& label, const AllianceData& alliance) {
    label.SetDetectAlignment(true);
    label.SetEmojiScale(0.8f);
    label.SetText(DisableMarkup(alliance.Description));
}

// Can be called again for fresh data: each label is overwritten and each click handler replaced.
void AllianceHeader::Show(const AllianceData& alliance) {
    EnsureInjection();
    _banner->Initialize(alliance);
    _country->SetSprite(AllianceClientConfiguration::Get().GetAllianceCountryFlag(alliance.Language));
    _name->SetText(DisableMarkup(alliance.Name));
    ShowAllianceDescription(*_description, alliance);
    _leader->SetKey("alliance.leader", DisableMarkup(alliance.LeaderName));
    _members->SetKey("alliance.members", std::to_string(alliance.MembersCount) + "/" +
                                             std::to_string(_allianceManager->Config().MaxMembers));
    _type->SetKey("alliance.type", TextKey(Language::GetAllianceTypeKey(alliance.Type)));
    ShowLock(*_type, alliance.Type);
    _trophiesRequirement->SetKey("alliance.requiredtrophies", alliance.TrophyRequirement);
    _score->SetKey("alliance.score", alliance.Score);
    _countryButton->OnClick = [this] {
        _activityManager->ShowInformationBox("alliance.origin.title", "alliance.origin.description",
                                             _country->Transform());
    };
    // Copies the alliance, because the reference may be gone by the time of the click. The details
    // therefore show the values of the latest Show call.
    _scoreInfoButton->OnClick = [this, alliance] {
        ShowAllianceScoreInfo(*_activityManager, alliance, _scoreInfoButton->Transform());
    };
}

// ---- the form ----

void AllianceChoicesForm::Show(const AllianceData& alliance) {
    // Selector positions are cast straight to AllianceType and back, so the selectable types must
    // have the values 0 and 1.
    constexpr int32_t TypeCount = 2;
    _typeSelector->Configure(TypeCount, static_cast<int32_t>(alliance.Type), [this](int32_t index) {
        _typeSelector->SetKey(Language::GetAllianceTypeKey(static_cast<AllianceType>(index)));
    });
    // Whole-number division rounds down, and the clamp keeps the position within the selector. If
    // the step were 100, a requirement of 250 would select position 2, displayed as 200, and
    // CopyInto would return 200. A negative requirement selects position 0.
    const int32_t trophiesStep =
        std::clamp(alliance.TrophyRequirement / RequiredTrophiesStepSize, 0, RequiredTrophiesSteps - 1);
    _requiredTrophiesSelector->Configure(RequiredTrophiesSteps, trophiesStep, [this](int32_t index) {
        _requiredTrophiesSelector->SetText(std::to_string(index * RequiredTrophiesStepSize));
    });
    const auto& countries = AllianceConfiguration::OrderedCountryFlagMapping();
    const auto showCountry = [this, &countries](int32_t index) {
        _countrySelector->SetIcon(
            AllianceClientConfiguration::Get().GetAllianceCountryFlag(countries.GetAt(index).Key));
    };
    // The language is turned into a country, whose place in the ordered mapping becomes the
    // position. CopyInto looks up the same mapping by position to get the language back, so both
    // must see the same order.
    _countrySelector->Configure(countries.Count(),
                                countries.GetIndex(AllianceConfiguration::LanguageTypeAsCountryType(alliance.Language)),
                                showCountry, true);
    // The values are matched by place, not by name, so keep this order: symbol, flag, primary
    // colour, secondary colour.
    _bannerCreator->Initialize(
        {alliance.SymbolId, alliance.FlagId, alliance.ColorPrimaryIndex, alliance.ColorSecondaryIndex});
}

// Needs an earlier Show, which gives the selectors their ranges and starting positions. It
// overwrites only the fields chosen in the form; the name, description, score and the rest keep
// the values the caller put there.
void AllianceChoicesForm::CopyInto(AllianceData& alliance) const {
    const AllianceBannerCreator::Choice& banner = _bannerCreator->Current();
    alliance.SymbolId = banner.SymbolId;
    alliance.FlagId = banner.FlagId;
    // The banner's left colour is the alliance's primary one and the right colour its secondary
    // one.
    alliance.ColorPrimaryIndex = banner.ColorLeftIndex;
    alliance.ColorSecondaryIndex = banner.ColorRightIndex;
    alliance.Type = static_cast<AllianceType>(_typeSelector->SelectedIndex);
    alliance.TrophyRequirement = _requiredTrophiesSelector->SelectedIndex * RequiredTrophiesStepSize;
    alliance.Language =
        AllianceConfiguration::OrderedCountryFlagMapping().GetAt(_countrySelector->SelectedIndex).Value.Language;
}

// ---- lists of alliances ----

void AlliancesListEntry::SetConfiguration(const AllianceEntryConfig& config) {
    const AllianceData& alliance = config.Data;
    _banner->Initialize(alliance);
    _country->SetSprite(AllianceClientConfiguration::Get().GetAllianceCountryFlag(alliance.Language));
    _name->SetText(DisableMarkup(alliance.Name));
    _leader->SetText(DisableMarkup(alliance.LeaderName));
    _members->SetFormatKey("common.value_and_max", alliance.MembersCount, config.MaxMembers);
    _score->SetText(std::to_string(alliance.Score));
    _trophies->SetText(std::to_string(alliance.TrophyRequirement));
    _type->SetKey(Language::GetAllianceTypeKey(alliance.Type));
    ShowLock(*_type, alliance.Type);
    // Hides the button's whole object, not just its click, when the list does not offer joining.
    _joinButton->Owner().SetActive(config.ShowJoinButton);
}

// SetConfiguration gives this button no action, so the owner of the list attaches one through
// here.
CustomButton& AlliancesListEntry::ScoreInfoButton() const { return *_scoreInfoButton; }

void AlliancesListEntry::SetViewButtonAction(std::function<void()> action) {
    // Runs right to left: the join button takes the action over, then the view button copies it.
    // Both do the same thing when clicked.
    _viewButton->OnClick = _joinButton->OnClick = std::move(action);
}

// ---- lists of members ----

TextColor ColorOfRank(AllianceRank rank) {
    // Leader and co-leader share a colour on purpose of the shared case; a rank not listed here
    // falls back to grey.
    switch (rank) {
        case AllianceRank::Leader:
        case AllianceRank::Coleader: return TextColor::BrightYellow;
        case AllianceRank::Elder: return TextColor::SummonFreeOrange;
        case AllianceRank::Member: return TextColor::PaperBrown;
        default: return TextColor::FadedGrey;
    }
}

void AllianceMemberEntry::SetConfiguration(const AllianceMemberConfig& config) {
    const AllianceMember& member = config.Data;
    _avatar->Configure(member);
    // The handler owns copies of the member and the callback, since the configuration is only
    // borrowed for this call. A click on the avatar or on the rest of the row does the same, and
    // nothing happens if no callback was given.
    _avatar->OnClick = _button->OnClick = [member, onClick = config.OnClick] {
        if (onClick) onClick(member);
    };
    _rank->SetKey(Language::GetAllianceRankKey(member.Rank));
    _rank->SetColor(ColorOfRank(member.Rank));
    // The officers' colours are light, the members' is dark.
    _rank->Owner().Parent()->Get<engine::Image>()->SetColor(
        engine::Palette::Get(member.Rank == AllianceRank::Member ? "cream" : "night"));
    _position->SetText(std::to_string(config.Position));
    // A negative count is displayed as 0, so -30 reads "0", while Sort still uses the real value.
    _score->SetText(std::to_string(std::max(0, member.Trophies)));
    _name->SetText(DisableMarkup(member.Name));
    // Level 0 hides the whole badge around the number rather than showing a zero.
    _xpLevel->Owner().Parent()->SetActive(member.XpLevel != 0);
    _xpLevel->SetText(std::to_string(member.XpLevel));
    _playerActive->Owner().SetActive(config.ShowOnlineStatus);
    _playerActive->SetColor(PresenceColor(member.IsOnline));
    _playerActive->Transform().SetLocalScale(member.IsOnline ? 1 : 0.65f);  // not by colour alone
}

// Compares a key of three parts, smallest first. Trophies are negated to put the highest on top:
// 1200 and 900 become -1200 and -900, so 1200 leads. Widening to 64 bits first keeps the negation
// from overflowing. Equal trophies are settled by rank value, then by JoinedAt. For another
// sorting the first part is 0 for everyone, so rank decides at once. Members equal in all three
// keep their order.
void AllianceMembersList::Sort(std::vector<AllianceMember>& members, AllianceMembersSorting sorting) {
    std::ranges::stable_sort(members, {}, [sorting](const AllianceMember& member) {
        return std::tuple(sorting == AllianceMembersSorting::ByTrophies ? -int64_t{member.Trophies} : 0, member.Rank,
                          member.JoinedAt);
    });
}

// Hides the rows but does not discard them; the Populate overload that takes members reverses both
// switches.
void AllianceMembersList::ShowWaitingIndicator() {
    _waitingIndicator->SetActive(true);
    _scrollRect->Content->SetActive(false);
}

void AllianceMembersList::Populate(std::vector<AllianceMember> members, OnClickMember onClickMember, bool ownAlliance) {
    _waitingIndicator->SetActive(false);
    _scrollRect->Content->SetActive(true);
    // Members and callback are stored before the other overload runs, because it sorts and builds
    // rows from these fields.
    _members = std::move(members);
    _onClickMember = std::move(onClickMember);
    Populate(AllianceMembersSorting::ByTrophies, ownAlliance);
}

// Rebuilds the rows from the members already held, so it can change the sorting without new data
// or a new callback.
void AllianceMembersList::Populate(AllianceMembersSorting sorting, bool ownAlliance) {
    _ownAlliance = ownAlliance;
    // Must come before MakeRows, which numbers members by their place. The ownership flag above
    // must be set by then too, as each row copies it.
    Sort(_members, sorting);
    _pooledScroll = std::make_unique<Rows>(MakeRows(), _rowTemplate->Root(), *_scrollRect, *_scrollRect->Content);
    // Fills the rows at once if the list is on screen, without waiting for the next frame;
    // otherwise OnFrame does it later.
    if (Owner().ActiveInTree()) _pooledScroll->Update();
}

AllianceMembersList::Rows::Configurations AllianceMembersList::MakeRows() const {
    Rows::Configurations rows;
    for (const AllianceMember& member : _members) {
        // The size is read before the row is added, so the first member gets 0 + 1 = 1. Equal
        // trophies still give different positions: two members with 900 at the top are 1 and 2.
        rows.emplace_back(member.Id, AllianceMemberConfig{member, static_cast<int32_t>(rows.size()) + 1, _ownAlliance,
                                                          _onClickMember});
    }
    return rows;
}

// In the list's own copy, so that a row that comes into sight later is right too.
void AllianceMembersList::RefreshOnlineStatus(const std::string& playerId, bool online) {
    const auto member = std::ranges::find(_members, playerId, &AllianceMember::Id);
    // Covers an unknown player and also a list not yet populated. Past this point there is a
    // member, so Populate has run and the scroll used below exists.
    if (member == _members.end()) return;
    member->IsOnline = online;
    // No new sorting is needed, as online status is not part of the sort key; the positions stay
    // as they were and the existing scroll receives the new rows.
    _pooledScroll->UpdateConfigurations(MakeRows());
}

void AllianceMembersList::OnFrame() {
    // There is no scroll until the first Populate, though frames may already be running.
    if (_pooledScroll) _pooledScroll->Update();
}

}  // namespace morvik
