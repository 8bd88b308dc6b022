/*
 * Turns a chat message into one line of text for the player. TextOf decides by the actual type of
 * the attached content: a player's own words go through FilterText, while an event becomes a
 * translated sentence filled with values from that event. EventVisitor finds the type at run time,
 * and the GetTextArguments overload for that type then supplies the values. Nothing is kept
 * between calls.
 */
#include "screens/chat/ChatTexts.h"

#include "app/profile/Profile.h"
#include "app/texts/Numbers.h"
#include "app/texts/ObsceneCensorManager.h"
#include "app/texts/TextProvider.h"
#include "base/Text.h"
#include "client/clans/ClanUtils.h"

using namespace ZR::MetagameService::Chats;

std::string ChatTexts::FilterText(const std::string& text) {
    constexpr size_t MaxLength = 1000; // longer texts would take too long to process
    // The length is in UTF-16 units. A text of 1500 units is cut to its first 1000, so the nested
    // call passes this check and recursion ends after one step.
    if (base::Utf16Length(text) > MaxLength) return FilterText(base::Utf16Substring(text, 0, MaxLength));
    const bool isFiltered = Profile::Instance().MiscSettings.ObsceneCensorEnabled();
    return StringExt::RemoveSurrogatePairs(isFiltered ? ObsceneCensorManager::Instance().FilterText(text) : text);
}

// ---- Arguments for the texts of clan events

using TextArguments = std::vector<std::string>;

static TextArguments GetTextArguments(const MemberClanEvent& event) { return {event.MemberName}; }
// Also takes events derived from BaseClanEvent that have no closer overload. The values are passed
// without names, so their order has to fit the placeholders of the translated text.
static TextArguments GetTextArguments(const BaseClanEvent& event) { return {event.ActorName, event.TargetName}; }
static TextArguments GetTextArguments(const ClanMemberRankWasChanged& event) {
    return {event.ActorName, event.TargetName, TranslateUtils::Translate(event.OldRank),
            TranslateUtils::Translate(event.NewRank)};
}
// The second value is the time left after the warning: with a warning at 7 days and a transfer at
// 10, the texts are 7 and 3.
static TextArguments GetTextArguments(const ClanLeaderWasNotActive& event) {
    return {base::ToText(event.DaysLeaderOfflineWarning),
            base::ToText(event.DaysLeaderOfflineTransfer - event.DaysLeaderOfflineWarning)};
}
static TextArguments GetTextArguments(const ClanLeaderWasChanged& event) { return {event.ToName}; }
static TextArguments GetTextArguments(const ClanLeaderWasChangedAfterInactivity& event) {
    return {event.FromName, base::ToText(event.DaysLeaderOfflineTransfer), event.ToName};
}

template <class T> static std::string EventText(const char* name, const T& event) {
    return StringExt::Fill(StringExt::Translate(std::string("ClanEvent_") + name), GetTextArguments(event));
}

/// One sentence for each changed property.
static std::string EventText(const ClanWasChanged& event) {
    // A missing record counts as one with default values, so without Old each property in New that
    // differs from its default gets a sentence.
    const auto before = event.Old.value_or(ClanRecords::ClanModifyEventDto());
    const auto now = event.New.value_or(ClanRecords::ClanModifyEventDto());
    std::string text;
    // The separator goes in front of every sentence but the first, and the text stays empty if
    // nothing changed. Callers compute `value` even when hasChanged is false, so those expressions
    // must cope with unset properties.
    const auto addSentence = [&](bool hasChanged, const char* property, const std::string& value = "") {
        if (!hasChanged) return;
        const auto sentence = StringExt::Translate(std::string("ClanEvent_ClanWasChanged_") + property);
        text += (text.empty() ? "" : ". ") + StringExt::SetMessageArgs(sentence, event.MemberName, value);
    };
    addSentence(now.Name != before.Name, "Name", now.Name.value_or(""));
    addSentence(now.EmblemGuid != before.EmblemGuid, "Emblem");
    addSentence(now.InvitePolicy != before.InvitePolicy, "InvitePolicy", TranslateUtils::Translate(now.InvitePolicy));
    addSentence(now.MinTrophies != before.MinTrophies, "MinTrophies",
                now.MinTrophies ? Numbers::FormatGrouped(*now.MinTrophies) : std::string());
    addSentence(now.CountryCode != before.CountryCode, "CountryCode",
                TextProvider::GetCountryNameByCode(now.CountryCode.value_or("")));
    addSentence(now.WelcomeMessage != before.WelcomeMessage, "WelcomeMessage", now.WelcomeMessage.value_or(""));
    return text;
}

// ---- All messages

template <class... T> struct EventVisitor {
    /// Calls `callback` with the event's actual type. Returns false for other types.
    template <class F> static bool Visit(const ChatMediaContentDto& event, F callback) {
        // The fold stops at the first match, so `callback` runs at most once. A type listed after
        // its own base class would never be reached.
        return (... || [&] {
            const auto* const typedEvent = dynamic_cast<const T*>(&event);
            if (typedEvent) callback(*typedEvent);
            return typedEvent != nullptr;
        }());
    }
};

std::string ChatTexts::TextOf(const Message& message) {
    const ChatMediaContentDto* const content = message.MediaContent.Get();
    if (!content || dynamic_cast<const BattleResultMedia*>(content)) return FilterText(message.Text.value_or(""));
    if (const auto* caution = dynamic_cast<const Caution*>(content))
        return StringExt::SetMessageArgs(StringExt::Translate("chat_notification_caution"), caution->ModeratorName,
                                         caution->PlayerName);
    if (const auto* change = dynamic_cast<const ClanWasChanged*>(content)) return EventText(*change);
    if (dynamic_cast<const ClanJoinRequest*>(content))
        return StringExt::SetMessageArgs(StringExt::Translate("ClanEvent_ClanJoinRequest"), message.Sender.PlayerName,
                                         /*clan*/ message.Sender.Name);
    // Stays empty for an event type that isn't in the list below.
    std::string text;
    using ClanEventVisitor =
        EventVisitor<ClanMemberJoined, ClanMemberLeft, ClanMemberRankWasChanged, ClanMemberWasExpelled,
                     ClanMemberWasDeleted, ClanInvite, ClanInviteRequestDeclined, ClanJoinRequestAccepted,
                     ClanJoinRequestDeclined, ClanLeaderWasNotActive, ClanLeaderWasChanged,
                     ClanLeaderWasChangedAfterInactivity>;
    ClanEventVisitor::Visit(*content, [&]<class T>(const T& event) {
        // The class name is part of the translation key, so renaming a class changes its key.
        // "A.B.ClanInvite" gives "ClanInvite" and the key "ClanEvent_ClanInvite"; without a dot,
        // rfind returns npos, and npos + 1 is 0, which keeps the whole name.
        const std::string name = base::TypeName<T>();
        text = EventText(name.substr(name.rfind('.') + 1).c_str(), event);
    });
    return text;
}
