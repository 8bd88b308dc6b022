/*
 * Fills a panel with the pictures that the player can choose from, and applies the chosen one.
 * Show creates an item for each offered picture, a click only selects an item and decides which
 * buttons are visible, and applying sends the change and returns to the profile. Linking Facebook
 * can end in ChooseFacebook through two events, the login and the answer to the link command. Hide
 * destroys the items and forgets the selection, so both last for one showing.
 */
#include "screens/profile/ChangeAvatarSubpanel.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/AccountActions.h"
#include "engine/template/Instantiate.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "protocol/metagame/Registration.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "services/social/SocialNetwork.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Village {

using ZR_MultiplayerCore::CmdLinkFacebookAnswer;

DESCRIBE(ChangeAvatarSubpanel, Base<VillageBuildingSubpanel>, m_holder, m_itemPrototype, m_applyButtonDummy,
         m_fb_linkingButtonDummy, OPERATION(OnApplyClick), OPERATION(OnBackClick))

static base::Ref<SocialNetwork> Facebook() { return SocialNetwork::Find(SocialNetwork::AuthorizeType::Facebook); }
static bool HasNetworkPicture(AvatarType type) { return OwnNetworkPictureUrl(type).has_value(); }

void ChangeAvatarSubpanel::OnInit() {
    // Hide doesn't clear m_subscriptions, so this handler is added here and not in Show, where it
    // would pile up with each showing.
    m_subscriptions.Add(m_fb_linkingButtonDummy->Control()->EventClick,
                        Method<&ChangeAvatarSubpanel::OnFbLinkingButtonClick>(this));
}

void ChangeAvatarSubpanel::Show() {
    // Nothing is selected yet, so both buttons stay hidden until OnAvatarClick decides about them.
    m_applyButtonDummy->SetActive(false);
    m_fb_linkingButtonDummy->GetObject().SetActive(false);
    VillageBuildingSubpanel::Show();
    AddItems();
    m_shownSubscriptions.Add(CmdLinkFacebookAnswer::EventExecute,
                             Method<&ChangeAvatarSubpanel::OnFacebookLinked>(this));
}

void ChangeAvatarSubpanel::Hide() {
    // Events and the selection are dropped before the items, because their handlers would
    // otherwise work with items that are being destroyed.
    m_shownSubscriptions.Clear();
    m_networkSubscriptions.Clear();
    m_lastSelected = nullptr;
    // The exchange empties m_items before the first item goes, so GetAvatarItemByType can't find
    // one that is half removed.
    for (const auto& item : std::exchange(m_items, {})) {
        RemoveBehavioursImmediate(item->GetObject());
        engine::Destroy(item->GetObject());
    }
    VillageBuildingSubpanel::Hide();
}

// ---- Available pictures

/// Returns the URL of the picture, or nullopt if it isn't available. The URL is empty for pictures that are part of the
/// game, and for Facebook as long as no account is linked: choosing that picture offers to link one.
static std::optional<std::string> GetOfferedPictureUrl(AvatarType type) {
    // Rejected first, so that Unknown never becomes an item, whatever IsDefault returns for it.
    if (type == AvatarType::Unknown) return std::nullopt;
    if (ZR::MetagameService::IsDefault(type)) return "";
    const ZR_Core::PlayerDesc& player = PlayerSession().PlayerDesc;
    // The player's current picture keeps its saved URL, except on Facebook while the player is logged in there.
    if (const auto url = OwnNetworkPictureUrl(type); url && (type == AvatarType::Facebook || player.Avatar != type))
        return url;
    // Reached if the network gives no URL for the current picture, or if that picture isn't
    // Facebook's. The saved URL keeps it in the list even without a login.
    if (player.Avatar == type) return player.AvatarUrl;
    return type == AvatarType::Facebook && MainManager::SocialEnable && Facebook() ? std::optional("") : std::nullopt;
}

void ChangeAvatarSubpanel::AddItems() {
    for (const AvatarType type : base::EnumValues<AvatarType>()) {
        const auto url = GetOfferedPictureUrl(type);
        if (!url) continue;
        UIAvatarLock& item = engine::Instantiate(*m_itemPrototype, {.Parent = m_holder});
        AddBehaviours(item.GetObject());
        item.SetAvatar(type, *url);
        m_items.Add(item);
    }
}

engine::Handle<UIAvatarLock> ChangeAvatarSubpanel::GetAvatarItemByType(AvatarType type) const {
    const auto* const item = m_items.Find([&](const auto& each) { return each->Type() == type; });
    return item ? *item : nullptr;
}

// ---- Selection

void ChangeAvatarSubpanel::OnAvatarClick(UIAvatar& avatar) {
    if (m_lastSelected) m_lastSelected->ResetSelection();
    m_lastSelected = avatar;
    avatar.SetFirstSelected();
    const AvatarType type = avatar.Type();
    const bool isDefault = ZR::MetagameService::IsDefault(type);
    // A network picture can be applied only while its network supplies it. One that is offered
    // with its saved URL can be selected, but gets no apply button.
    m_applyButtonDummy->SetActive(isDefault ? type != AvatarType::Unknown : HasNetworkPicture(type));
    m_fb_linkingButtonDummy->GetObject().SetActive(type == AvatarType::Facebook && !HasNetworkPicture(type) &&
                                                   Facebook() && MainManager::SocialEnable);
}

void ChangeAvatarSubpanel::OnAvatarApply(UIAvatar& avatar) {
    const AvatarType type = avatar.Type();
    // The URL is read again from the network and not taken from the item. If there is none, an
    // empty one is sent.
    PlayerActions::ChangeAvatar(type, OwnNetworkPictureUrl(type).value_or(""));
    Container()->ShowProfile();
}

void ChangeAvatarSubpanel::OnApplyClick() {
    if (m_lastSelected) OnAvatarApply(*m_lastSelected);
}

void ChangeAvatarSubpanel::OnBackClick() { Container()->ShowProfile(); }

// ---- Linking Facebook

/// The login itself is started by the button's FacebookStatusBehaviour.
void ChangeAvatarSubpanel::OnFbLinkingButtonClick() {
    // Clearing first leaves one subscription however often the button is clicked, so a login is
    // handled once.
    m_networkSubscriptions.Clear();
    if (const auto network = Facebook())
        m_networkSubscriptions.Add(network->EventUserLogined, Method<&ChangeAvatarSubpanel::OnFbUserLogined>(this));
}

void ChangeAvatarSubpanel::OnFbUserLogined() {
    m_networkSubscriptions.Clear();
    // Without a picture URL nothing is selected here, but the answer to the link command can still
    // do it.
    if (const auto picture = OwnNetworkPictureUrl(AvatarType::Facebook)) ChooseFacebook(*picture);
}

void ChangeAvatarSubpanel::OnFacebookLinked(const base::Ref<ZR_MultiplayerCore::CmdLinkFacebookAnswerDesc>& answer) {
    const auto network = Facebook();
    // Success alone isn't enough: the URL comes from the network's current player, who is used
    // only while logged in.
    if (answer->Error == TextMessage::None && network && network->IsLoggedIn())
        ChooseFacebook(network->CurrentPlayer().AvatarURL);
}

void ChangeAvatarSubpanel::ChooseFacebook(const std::string& url) {
    const auto item = GetAvatarItemByType(AvatarType::Facebook);
    // The item is missing if Facebook wasn't offered when Show built the list.
    if (!item) return;
    item->SetAvatar(AvatarType::Facebook, url);
    // Selecting through the click handler also updates the buttons. It has to follow SetAvatar,
    // since it reads the type from the item.
    OnAvatarClick(*item);
}

}
