/*
 * Shows the properties of a clan and changes them through boards. An answer goes to Set, which
 * ignores an unchanged value and otherwise passes a closure to ApplyChange. For a new clan that
 * closure runs at once, and the clan is sent later by Create. For the player's own clan it waits
 * for a confirmation, and the change is sent right after it. The model belongs to the controller
 * held by the derived view, so that view stores its controller before it calls
 * ClanChangeView::Show.
 */
#include "screens/clans/ClanChangeViews.h"

#include "app/texts/Numbers.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/clans/ClanUtils.h"
#include "client/connection/MetagameRequestController.h"
#include "client/village/MissingMoney.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/data/metagame/ClanNames.h"
#include "ui/boards/InputFieldMessageBoard.h"
#include "ui/boards/SelectBoards.h"
#include "ui/touch/Locks.h"

using ZR_Client::Clans::ClanError;
using Board = UIMessageBoardType;

DESCRIBE(ClanChangeView, Base<ClanBaseView>, _clanName, _changeClanName, _changeClanWelcomeMessage, _clanLocation,
         _selectClanLocation, _clanInvitePolicy, _changeClanInvitePolicy, _clanMinTrophies, _changeClanMinTrophies,
         _clanEmblem, _changeClanImage)
DESCRIBE(ClanCreateView, Base<ClanChangeView>, _createClan, _price, _nameNeeded)
DESCRIBE(ClanEditView, Base<ClanChangeView>)

static void SetUsable(const engine::Handle<BX::Core::Engine::UILegacy::Control>& button, bool isUsable) {
    SetLocked(button->GetObject(), button->GetObject(), !isUsable); // the button itself receives the touches
}

// ---- Clan properties

void ClanChangeView::OnInit() {
    OnClick(_changeClanName, Method<&ClanChangeView::ChooseName>(this));
    OnClick(_changeClanWelcomeMessage, Method<&ClanChangeView::ChooseWelcomeMessage>(this));
    OnClick(_selectClanLocation, Method<&ClanChangeView::ChooseLocation>(this));
    OnClick(_changeClanInvitePolicy, Method<&ClanChangeView::ChooseInvitePolicy>(this));
    OnClick(_changeClanMinTrophies, Method<&ClanChangeView::ChooseMinTrophies>(this));
    OnClick(_changeClanImage, Method<&ClanChangeView::ChooseImage>(this));
}

void ClanChangeView::Show(ClanMainInfoModel& clan, const Limits& limits) {
    ClanBaseView::Show();
    // This has to precede Bind, which draws at once: the parts read the clan through m_clan, both
    // now and on later changes.
    m_clan = &clan;
    m_limits = limits;
    const auto showName = [this] {
        _clanName->SetText(*m_clan->Name);
        OnNameShown();
    };
    const auto showPolicy = [this] { _clanInvitePolicy->SetText(TranslateUtils::Translate(*m_clan->InvitePolicy)); };
    const auto showCountry = [this] {
        const std::string& code = *m_clan->CountryCode;
        _clanLocation->SetText(code.empty() ? "" : TextProvider::GetCountryNameByCode(code));
    };
    Bind(clan, {{"Name", showName},
                {"InvitePolicy", showPolicy},
                {"EmblemGuid", [this] { _clanEmblem->SetEmblem(*m_clan->EmblemGuid); }},
                {"MinTrophies", [this] { _clanMinTrophies->SetText(Numbers::FormatGrouped(*m_clan->MinTrophies)); }},
                {"CountryCode", showCountry}});
}

void ClanChangeView::ChooseName() {
    const auto rename = [this](const InputFieldMessageBoard& board) {
        const std::string name = board.Text();
        if (name == *m_clan->Name) return;
        // With a price of 500 and 350 owned, 150 are missing and the message appears. With 600
        // owned the result is -100, and the name is set directly.
        const int32_t missing = m_limits.RenamePrice - Village().GetResourceCount(m_limits.RenameResourceType);
        const auto set = [=, this] { Set(&ClanMainInfoModel::Name, name); };
        // A price of 0 passes whatever the player owns. This is the case for a new clan, whose
        // limits leave RenamePrice at its default.
        if (m_limits.RenamePrice == 0 || missing <= 0) return set();
        ShowNotEnoughResourceMessage(m_limits.RenameResourceType, missing, "RenameClan", set);
    };
    Ask<InputFieldMessageBoard>(Board::ChangeClanName,
                                {*m_clan->Name, m_limits.RenamePrice, m_limits.RenameResourceType}, rename);
}

void ClanChangeView::ChooseWelcomeMessage() {
    Ask<InputFieldMessageBoard>(
        Board::ChangeClanWelcomeMessage, {*m_clan->WelcomeMessage},
        [this](const InputFieldMessageBoard& board) { Set(&ClanMainInfoModel::WelcomeMessage, board.Text()); });
}

void ClanChangeView::ChooseLocation() {
    ClanPanelUtils::Load(*Panel(), [this](auto token) { return ChooseLocationAsync(std::move(token)); });
}

Duskel::Async::Task<> ClanChangeView::ChooseLocationAsync(base::CancellationToken token) {
    constexpr std::string_view UnknownCountry = "01"; // the service's code for an unknown country
    const auto countries = co_await Countries().GetCountries(token);
    // The wait may end after the panel was hidden. Throwing here ends the coroutine before it
    // reads the clan or opens a board.
    token.ThrowIfCancellationRequested();
    // The map sorts the countries by name, which gives the order on the board. If two codes
    // translate to the same name, emplace keeps the first.
    std::map<std::string, std::string> codes; // by country name
    for (const auto& country : countries)
        if (country.Code != UnknownCountry)
            codes.emplace(TextProvider::GetCountryNameByCode(country.Code), country.Code);
    BXList<std::string> names;
    // Stays -1 if the clan has no country or one that isn't listed. A clan with code "01" also
    // ends up here, since that code is skipped above.
    int32_t chosen = -1;
    for (const auto& [name, code] : codes) {
        // The count is taken before the name is added, so it equals the index this name is about
        // to get.
        if (code == *m_clan->CountryCode) chosen = names.Count();
        names.Add(name);
    }
    if (names.empty()) co_return;
    Ask<SelectMessageBoard>(Board::SelectClanCountry, {chosen, names}, [=, this](const SelectMessageBoard& board) {
        // A negative index means that no country is chosen, and nothing changes. Otherwise the
        // lookup finds its code, because names and codes hold the same countries.
        if (board.Index() >= 0) Set(&ClanMainInfoModel::CountryCode, codes.at(names[board.Index()]));
    });
}

void ClanChangeView::ChooseInvitePolicy() {
    using enum ClanRecords::ClanInvitePolicyDto;
    // The order here is the order on the board, and the chosen index is used to look up the policy
    // again. Names and policies must therefore stay in step.
    static constexpr std::array Policies{Open, UseJoinRequests, Closed};
    BXList<std::string> names;
    for (const auto policy : Policies) names.Add(TranslateUtils::Translate(policy));
    const auto* const current = std::ranges::find(Policies, *m_clan->InvitePolicy);
    // UseJoinRequests gives 1. A policy outside the array preselects index 0, which is Open.
    const int32_t chosen = current == Policies.end() ? 0 : int32_t(current - Policies.begin());
    Ask<SelectMessageBoard>(
        Board::SelectClanInvitePolicy, {chosen, names, /*isCircular*/ true, /*hasMessagePerValue*/ true},
        [this](const SelectMessageBoard& board) { Set(&ClanMainInfoModel::InvitePolicy, Policies[board.Index()]); });
}

void ClanChangeView::ChooseMinTrophies() {
    constexpr int32_t Step = 100;
    BXList<std::string> counts;
    // Entry i stands for i * Step trophies. A maximum of 250 gives 0, 100 and 200, so a maximum
    // between two steps isn't offered itself. A negative maximum gives no entries, and no board
    // opens.
    for (int32_t count = 0; count <= m_limits.MinTrophiesMaxCount; count += Step)
        counts.Add(Numbers::FormatGrouped(count));
    if (counts.empty()) return;
    const int32_t current = *m_clan->MinTrophies;
    // With a maximum of 1000 there are 11 entries, and 300 preselects index 3. Both 350, which is
    // no multiple of the step, and 1200, whose index 12 is past the end, give -1.
    const int32_t chosen = current % Step == 0 && current / Step < counts.Count() ? current / Step : -1;
    Ask<SelectMessageBoard>(
        Board::SelectClanMinTrophies, {chosen, counts, /*isCircular*/ false, /*hasMessagePerValue*/ false},
        [this](const SelectMessageBoard& board) { Set(&ClanMainInfoModel::MinTrophies, board.Index() * Step); });
}

void ClanChangeView::ChooseImage() {
    Ask<SelectEmblemMessageBoard>(Board::SelectClanImage, {*m_clan->EmblemGuid},
                                  [this](const SelectEmblemMessageBoard& board) {
                                      Set(&ClanMainInfoModel::EmblemGuid, board.SelectedEmblemGuid());
                                  });
}

// ---- New clan

void ClanCreateView::OnInit() {
    ClanChangeView::OnInit();
    OnClick(_createClan, Method<&ClanCreateView::Create>(this));
}

void ClanCreateView::Show(ClanCreateController& clan, Handler<> onCreated) {
    // Must be set before ClanChangeView::Show: that draws the name, which calls OnNameShown, which
    // reads the controller.
    m_controller = base::Ref(&clan);
    m_onCreated = std::move(onCreated);
    const auto& model = clan.Model();
    _price->SetInfo(model.CreateClanCost, model.CreateClanResourceType, /*useEnoughResourceColor*/ true);
    ClanChangeView::Show(clan.Model(), {.MinTrophiesMaxCount = model.MinTrophiesMaxCount});
}

// Runs with the first drawing and again after each change of the name, so the button and the hint
// follow the name.
void ClanCreateView::OnNameShown() {
    // The length counts UTF-16 units, not bytes or visible characters: "é" as a single code point
    // counts as 1, and an emoji outside the basic plane as 2.
    const auto nameLength = static_cast<int32_t>(base::Utf16Length(*m_controller->Model().Name));
    const bool hasName = nameLength >= ZR::MetagameService::Clans::ClanNameMinLength;
    SetUsable(_createClan, hasName);
    _nameNeeded->SetActive(!hasName);
}

void ClanCreateView::Create() {
    const auto& model = m_controller->Model();
    // The same closure serves both ways: it runs directly if nothing stands against creating, or
    // is handed to ShowError together with the cost.
    const auto create = [this] { Send(m_controller->CreateClan(), m_onCreated, nullptr); };
    const ClanError error = ClanUtils::CanCreateClan(model);
    if (error == ClanError::None) return create();
    ClanUtils::ShowError(error, model.CreateClanResourceType, model.CreateClanCost, "CreateClan", create);
}

// ---- The player's own clan

void ClanEditView::Show(CurrentClanController& clan) {
    m_controller = base::Ref(&clan);
    const auto& model = clan.Model();
    ClanChangeView::Show(clan.Model(), {.MinTrophiesMaxCount = model.MinTrophiesMaxCount,
                                        .RenamePrice = model.RenameCost,
                                        .RenameResourceType = model.RenameResourceType});
    const auto showRights = [&, this] {
        SetUsable(_changeClanName, model.CanEditName);
        SetUsable(_changeClanImage, model.CanEditEmblem);
    };
    // This comes after ClanChangeView::Show because showing a visible view again clears its
    // subscriptions. It adds to the parts bound there, and Hide ends both sets.
    Bind(clan.Model(), {{"Members", showRights}}); // the player's rank may have changed
}

// The model stays untouched until the player confirms, so declining needs no undo. After a refusal
// the model already holds the new value; closing the board then reloads the clan from the service.
void ClanEditView::ApplyChange(Handler<> apply) {
    const auto reloadAfterFailure = [this] {
        ClanPanelUtils::Load(*Panel(), [this](auto token) { return m_controller->Refresh(token); });
    };
    Confirm(Board::ConfirmEditClan, [=, this] {
        // ChangeClan takes no arguments, so the new value has to be in the model before the
        // request is made.
        apply();
        Send(m_controller->ChangeClan(), /*onDone*/ nullptr, reloadAfterFailure);
    });
}
