#pragma once

#include "game/data/kinds/Items.h"
#include "game/data/records/VillageRecords.h"
#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/texts/ZRText.h"

// Boards that sell something, or lead to where it is sold.

struct ZRPaymentMessageBoardSettings : ZRMessageBoardPanelSettings {
    ::ResourceType ResourceType{};
    int32_t ResourceCount = 0;
    void TakeFrom(MessageBoardArgs& arguments) override;
    RECORD(ZRPaymentMessageBoardSettings)
};

/// Shows a price, in red when the player can't pay it.
class ZRPaymentMessageBoard : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRPaymentMessageBoard)

private:
    engine::Handle<engine::SceneObject> m_silverIcon, m_premiumIcon;
    engine::Handle<ZRText> m_costLabel;
};

/// Its resource isn't used.
struct ZRMoveToBuildingMessageBoardSettings final : ZRPaymentMessageBoardSettings {
    base::Ref<engine::Sprite> ButtonImage;
    void TakeFrom(MessageBoardArgs& arguments) override;
    RECORD(ZRMoveToBuildingMessageBoardSettings)
};

/// What the player wants has to be done in another building.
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
    void TakeFrom(MessageBoardArgs& arguments) override;
    RECORD(ZRPersonalOfferMessageBoardSettings)
};

/// Tells the player of the first offer, a hero who costs him less, and leads him there if he wishes. `onHide` follows
/// his answer.
void ShowOfferMessage(const BXList<base::Ref<ZR_Core::PersonalOfferProgressDesc>>& offers, Handler<> onHide);

/// Shows what is offered to this player alone: a template for each offer, "ui/special_offers_items/" and its name.
class ZRPersonalOfferMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void Hide() override;
    void HideFinish() override;
    RECORD(ZRPersonalOfferMessageBoard)

private:
    engine::Handle<engine::SceneObject> m_holder;
    engine::Handle<ZRText> m_playerName;

    engine::Handle<engine::SceneObject> m_offerInstance; // while it is shown
};
