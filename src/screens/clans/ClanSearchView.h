#pragma once

#include "client/clans/OtherClans.h"
#include "engine/ui/Toggle.h"
#include "screens/clans/ClanBaseView.h"
#include "ui/inputs/InputFieldAdapter.h"
#include "ui/kit/PieceStates.h"
#include "ui/lists/ZRScrollList.h"

/// Searches for clans by criteria that the player sets.
class ClanSearchView final : public ClanBaseView {
public:
    /// A number with buttons that decrease and increase it.
    struct Stepper {
        engine::Handle<ZRText> Label;
        ButtonHandle Less, More;
        RECORD(Stepper)
    };

    void OnInit() override;
    /// Starts a search if the controller is new. The previous results stay visible until the answer arrives.
    void Show(ClanSearchController& search, Handler<int32_t> showClanInfo);
    void Hide() override;
    /// Loads one of the clans that were found. If the clan no longer exists, removes it from the results.
    Duskel::Async::Task<> LoadClan(base::Ref<SomeClanController> clan, int32_t clanId, base::CancellationToken token);
    void DeleteFromSearch(int32_t clanId);
    RECORD(ClanSearchView)

private:
    using Model = ZR_Client::Clans::ClanSearchModel;
    using Number = NotifyPropertyChanged::Property<int32_t> Model::*;

    Model& Search() const { return m_controller->Model(); }
    void SubscribeToStepper(const Stepper& stepper, Number value, int32_t step);
    void UpdateSteppers();
    void ShowLocation();
    void FindClans();
    void ShowClans();
    void ChooseLocation();
    Duskel::Async::Task<> ChooseLocationAsync(base::CancellationToken token);

    engine::Handle<InputFieldAdapter> _clanName;
    ButtonHandle _searchButton, _selectClanCountry, _toTheBeginingButton;
    engine::Handle<engine::Toggle> _showMoreButton;
    engine::Handle<engine::SceneObject> _showModeSceneObject; // additional search criteria
    engine::Handle<ZRText> _clanCountry, _isOnlyAvailableClans;
    Stepper _minMembers, _maxMembers, _minTrophies;
    ButtonHandle _prevChangeAvailableClans, _nextChangeAvailableClans;
    engine::Handle<PieceStates> _found; // shows the list, or why there is none
    engine::Handle<ZRScrollList> _clanList;
    engine::Handle<engine::ToggleGroup> _toggleGroup;
    base::Ref<engine::SceneObject> _prototype;

    base::Ref<ClanSearchController> m_controller;
    Handler<int32_t> m_showClanInfo;
};
