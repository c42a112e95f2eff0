/*
 * Turns typed text and alliance events into chat lines. FromAllianceEvent takes an event, drops it
 * when there is nothing to show, builds a join request from its note and sender, and otherwise
 * lets SystemTextOf choose a text key with its arguments. The lines begin in MakeSystemLine and
 * then get their type and sender. Players' names and notes have their markup disabled on the way.
 */
#include "client/chat/chat_message.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/services/common_utils.h"
#include "client/services/feature_status.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/text_key.h"
#include "rules/social/alliance/alliance_event.h"
#include "rules/state/player_data.h"

namespace morvik {

namespace {

constexpr int32_t LongestJoinNote = 200;

std::string FirstParameterOf(const AllianceEvent& event) {
    return event.Params && !event.Params->empty() ? event.Params->front() : "";
}

// The players' names, then the parameters. Rankings are marked up by the server; all else may have been typed.
std::vector<TextArgument> ArgumentsOf(const AllianceEvent& event) {
    std::vector<TextArgument> arguments;
    // A missing player leaves no gap: without a source, the target becomes the first argument.
    if (event.SourcePlayer) arguments.emplace_back(L(DisableMarkup(event.SourcePlayer->Name)));
    if (event.TargetPlayer) arguments.emplace_back(L(DisableMarkup(event.TargetPlayer->Name)));
    for (const std::string& parameter : event.Params.value_or(std::vector<std::string>()))
        arguments.emplace_back(L(event.Type.starts_with("top_") ? parameter : DisableMarkup(parameter)));
    return arguments;
}

TextKey SystemTextOf(const AllianceEvent& event) {
    using Type = AllianceEventType;
    const std::string parameter = FirstParameterOf(event);
    const L source(event.SourcePlayer ? DisableMarkup(event.SourcePlayer->Name) : Language::GetText("common.system"));
    if (event.Type == Type::ChangedAllianceType)
        return TextKey::Format(Language::GetAllianceTypeChangedEventKey(event.Type, parameter), source);
    if (event.Type == Type::ChangedWarParticipation)
        return TextKey::Format(Language::GetAllianceEventKey("wars_enabled_" + parameter), source);
    if (event.Type == Type::HeroReceivedEpic || event.Type == Type::HeroReceivedLegendary) {
        const std::string hero = Language::GetHeroNameKey(parameter);
        // The name is an argument of the line, so the check of the line's own key in
        // FromAllianceEvent would not notice that it lacks a text.
        if (!Language::HasText(hero)) return {};
        return TextKey::Format(Language::GetAllianceEventKey(event.Type), source, TextKey(hero));
    }
    if (event.Type == Type::AllianceGift) {
        const std::string key = Language::GetAllianceGiftEventKey(event.Type, parameter);
        // A gift without a text of its own falls back to the general gift text.
        return TextKey::Format(Language::HasText(key) ? key : Language::GetAllianceGiftEventKey(event.Type, {}),
                               source);
    }
    if (event.Type == Type::ChangedFeaturedMessage) {
        // A missing parameter counts as enabled. FromAllianceEvent reads the ending of this key to
        // tell an update from a removal.
        const std::string enabled = parameter.empty() ? "true" : parameter;
        return TextKey::Format(Language::GetAllianceEventKey("update_featured_message_enabled_" + enabled), source);
    }
    return TextKey::FormatList(Language::GetAllianceEventKey(event.Type), ArgumentsOf(event));
}

}  // namespace

// On a join request this replaces the system's name, and the id set here is what AnswerJoinRequest
// looks for later.
void ChatMessage::SetSender(const PlayerData& player) {
    PlayerId = player.Id;
    PlayerName = player.Name;
    AvatarId = player.AvatarId;
    AvatarBackgroundId = player.AvatarBackgroundId.value_or("");
    AvatarPinId = player.AvatarPinId.value_or("");
    SeasonBundleFrameActive = player.SeasonBundleFrameActive;
    Trophies = player.Trophies;
    XpLevel = player.XpLevel;
}

TextKey ChatMessage::TypedText(std::string_view text, int32_t lengthLimit) {
    // Cut before the markup is disabled, so the limit applies to the text as typed.
    std::string line = CommonUtils::Truncate(text, lengthLimit);
    std::ranges::replace_if(
        line, [](char c) { return c >= 0 && c < ' '; }, ' ');
    return TextKey::Literal(DisableMarkup(line));
}

std::shared_ptr<ChatMessage> ChatMessage::MakeSystemLine(int64_t serverTime, TextKey text) {
    auto line = std::make_shared<ChatMessage>();
    line->ChatChannel = morvik::ChatChannel::Alliance;
    line->ServerTime = serverTime;
    // The name is fetched in the current language and stays as it is, so a change of language
    // calls for new lines.
    line->PlayerName = Language::GetText("common.system");
    line->Text = std::move(text);
    return line;
}

std::shared_ptr<ChatMessage> ChatMessage::FromAllianceEvent(const AllianceEvent& event) {
    if (event.Type == AllianceEventType::TitanAttacked) return nullptr;
    if (event.Type == AllianceEventType::JoinRequestReceived) {
        // Without a sender there would be nobody to accept or reject.
        if (!event.SourcePlayer) return nullptr;
        const auto request = MakeSystemLine(event.Timestamp, TypedText(FirstParameterOf(event), LongestJoinNote));
        request->MessageType = ChatMessageType::PendingJoinRequest;
        request->SetSender(*event.SourcePlayer);
        return request;
    }
    const auto line = MakeSystemLine(event.Timestamp, SystemTextOf(event));
    // An event whose key has no text gives no line, and OnAllianceEvents skips the null.
    if (!Language::HasText(line->Text.Id)) return nullptr;
    // With the id set, IsFromOthers can tell the player's own deeds from those of others.
    if (event.SourcePlayer) line->PlayerId = event.SourcePlayer->Id;
    if (event.Type == AllianceEventType::ChangedFeaturedMessage) {
        line->MessageType = line->Text.Id.ends_with("_true") ? ChatMessageType::FeaturedMessageUpdated
                                                             : ChatMessageType::FeaturedMessageRemoved;
    }
    return line;
}

}  // namespace morvik
