#pragma once

#include "client/clans/CurrentClanController.h"
#include "client/clans/OtherClans.h"
#include "screens/clans/ClanBaseView.h"
#include "screens/shared/prices/Prices.h"
#include "ui/boards/ClanEmblems.h"

/// Shows the properties of a clan, with a board to edit each of them.
class ClanChangeView : public ClanBaseView {
public:
    void OnInit() override;
    RECORD(ClanChangeView)

protected:
    struct Limits {
        int32_t MinTrophiesMaxCount = 0; ///< the highest value that MinTrophies may have
        int32_t RenamePrice = 0;         ///< the price of a new name
        ResourceType RenameResourceType = ResourceType::Premium;
    };
    void Show(ClanMainInfoModel& clan, const Limits& limits);
    virtual void OnNameShown() {}
    /// Called when the player has chosen a new value, which `apply` writes to the model.
    virtual void ApplyChange(Handler<> apply) = 0;

    ButtonHandle _changeClanName, _changeClanWelcomeMessage, _selectClanLocation, _changeClanInvitePolicy,
        _changeClanMinTrophies, _changeClanImage;

private:
    template <class T> using Value = NotifyPropertyChanged::Property<T> ClanMainInfoModel::*;
    template <class T> void Set(Value<T> value, T chosen) {
        if (*(m_clan->*value) != chosen) ApplyChange([=, this] { m_clan->*value = chosen; });
    }
    void ChooseName();
    void ChooseWelcomeMessage();
    void ChooseLocation();
    Duskel::Async::Task<> ChooseLocationAsync(base::CancellationToken token);
    void ChooseInvitePolicy();
    void ChooseMinTrophies();
    void ChooseImage();

    engine::Handle<ZRText> _clanName, _clanLocation, _clanInvitePolicy, _clanMinTrophies;
    engine::Handle<ZR_Client::UI::Village::ClanEmblemVisualizer> _clanEmblem;

    ClanMainInfoModel* m_clan = nullptr; // owned by the controller of the derived class
    Limits m_limits;
};

/// Creates a clan.
class ClanCreateView final : public ClanChangeView {
public:
    void OnInit() override;
    void Show(ClanCreateController& clan, Handler<> onCreated);
    RECORD(ClanCreateView)

private:
    void OnNameShown() override;
    void ApplyChange(Handler<> apply) override { apply(); }
    void Create();

    ButtonHandle _createClan;
    engine::Handle<PriceBehaviour> _price;
    engine::Handle<engine::SceneObject> _nameNeeded; // explains why creating is locked

    base::Ref<ClanCreateController> m_controller;
    Handler<> m_onCreated;
};

/// Lets the leader and co-leaders edit the clan, one property at a time.
class ClanEditView final : public ClanChangeView {
public:
    void Show(CurrentClanController& clan);
    RECORD(ClanEditView)

private:
    void ApplyChange(Handler<> apply) override;

    base::Ref<CurrentClanController> m_controller;
};
