#pragma once

#include "game/data/kinds/Items.h"
#include "game/data/records/VillageRecords.h"
#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/texts/ZRText.h"

// Boards that sell something or open the place where it is sold.

struct ZRPaymentMessageBoardSettings : ZRMessageBoardPanelSettings {
    ::ResourceType ResourceType{};
    int32_t ResourceCount = 0;
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRPaymentMessageBoardSettings)
};

/// Shows a price, in red if the player can't afford it.
class ZRPaymentMessageBoard : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRPaymentMessageBoard)

private:
    engine::Handle<engine::SceneObject> m_silverIcon, m_premiumIcon;
    engine::Handle<ZRText> m_costLabel;
};

/// The inherited price isn't used.
struct ZRMoveToBuildingMessageBoardSettings final : ZRPaymentMessageBoardSettings {
    base::Ref<engine::Sprite> ButtonImage;
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRMoveToBuildingMessageBoardSettings)
};

/// Tells the player that something has to be done in another building.
class ZRMoveToBuildingMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRMoveToBuildingMessageBoard)

private:
    engine::Handle<engine::Image> m_buttonIcon;
};

struct ZRPersonalOfferMessageBoardSettings final : ZRMessageBoardPanelSettings {
    base::Ref<ZR_Core::PersonalOfferProgressDesc> OfferProgress;
    ZR_Core::PersonalOfferType OfferType() const { return OfferProgress->OfferType; }
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRPersonalOfferMessageBoardSettings)
};

/// Shows `offers[0]`, a discount on a character. One button leads to the offer in the Great Hall. Both buttons call
/// `onHide`.
void ShowOfferMessage(const BXList<base::Ref<ZR_Core::PersonalOfferProgressDesc>>& offers, Handler<> onHide);

/// Shows an offer for this player only. Each offer has a template, "ui/special_offers_items/" plus its name.
class ZRPersonalOfferMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void Hide() override;
    void HideFinish() override;
    RECORD(ZRPersonalOfferMessageBoard)

private:
    engine::Handle<engine::SceneObject> m_holder;
    engine::Handle<ZRText> m_playerName;

    engine::Handle<engine::SceneObject> m_offerInstance; // exists while the board is shown
};
