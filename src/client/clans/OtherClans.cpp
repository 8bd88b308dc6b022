#include "client/clans/OtherClans.h"

#include "app/texts/StringExt.h"
#include "client/clans/ClanController.h"
#include "client/clans/ClanExceptions.h"
#include "client/connection/MetagameRequestController.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"

namespace ZR_Client::Clans {

using ClanRecords::ClanInvitePolicyDto;
using Duskel::Async::Task;

/// Callers that use the controller after a request keep this reference, because the player may log out in the meantime.
static base::Ref<Controllers::ClanController> ClanControllerRef() { return base::Ref(&PlayerClans()); }

// ---- Another clan

/// Returns no value if the player isn't in a clan.
static Task<std::optional<ClanRecords::ClanMemberDto>> GetMembership(base::CancellationToken token) {
    try {
        co_return co_await ClanControllerRef()->GetCurrentClanMember(std::move(token));
    } catch (const NotInClanException&) {
    }
    co_return std::nullopt;
}

Task<> SomeClanController::Refresh(int32_t clanId, Token token) {
    const auto page = co_await ClanControllerRef()->GetClanStartInfo(clanId, token);
    const auto player = co_await GetMembership(token);
    const auto& clan = page.Clan;
    int32_t trophies = 0;
    for (const auto& member : page.Members) trophies += member.Trophies;
    m_model.Name = clan.Name;
    m_model.EmblemGuid = clan.EmblemGuid;
    m_model.WelcomeMessage = clan.WelcomeMessage;
    m_model.InvitePolicy = clan.InvitePolicy;
    m_model.MinTrophies = clan.MinTrophies;
    m_model.CountryCode = clan.CountryCode;
    m_model.Members = page.Members;
    m_model.MemberCount = page.Members.Count();
    m_model.Trophies = trophies;
    m_model.PlayerClanData = player;
    m_model.ClanId = clan.Id;
    m_model.CanJoinClan = !player && clan.InvitePolicy == ClanInvitePolicyDto::Open;
    m_model.CanSendRequest = !player && clan.InvitePolicy == ClanInvitePolicyDto::UseJoinRequests;
}

Task<> SomeClanController::JoinClan(Token token) {
    return ClanControllerRef()->JoinClan({.ClanId = m_model.ClanId}, std::move(token));
}
Task<> SomeClanController::SendRequest(std::string message, Token token) {
    return ClanControllerRef()->JoinClan({.ClanId = m_model.ClanId, .Message = std::move(message)}, std::move(token));
}

// ---- A new clan

Task<> ClanCreateController::Refresh(base::CancellationToken token) {
    const auto clans = ClanControllerRef();
    const base::Ref countries(&::Countries());
    co_await countries->GetCurrentCountry(std::move(token));
    m_model.Name = "";
    m_model.WelcomeMessage = BX::Core::Engine::StringExt::Translate("welcome_message");
    m_model.CountryCode = countries->CurrentCountry.Code;
    m_model.MinTrophiesMaxCount = clans->ConfigurationData.MinTrophiesMaxCount;
    m_model.CreateClanCost = clans->ConfigurationData.CreateClanCost;
    m_model.CreateClanResourceType = static_cast<ResourceType>(clans->ConfigurationData.CreateClanResourceType);
}

Task<> ClanCreateController::CreateClan() {
    const auto clans = ClanControllerRef();
    const base::Ref<VillageControllerClient> village(&Village());
    const ResourceType type = m_model.CreateClanResourceType;
    const int32_t cost = m_model.CreateClanCost;
    co_await clans->CreateClan({.Name = m_model.Name,
                                .EmblemGuid = m_model.EmblemGuid,
                                .InvitePolicy = m_model.InvitePolicy,
                                .WelcomeMessage = m_model.WelcomeMessage,
                                .CountryCode = m_model.CountryCode,
                                .MinTrophies = m_model.MinTrophies},
                               PlayerSession().CancellationTokenSource.Token());
    village->ChangeResourceCountClient(type, -cost, ResourceChangeReason::Clan);
    if (clans->InClan()) m_model.ClanId = clans->ClanID();
}

// ---- Search

ClanSearchController::ClanSearchController() {
    const auto& configuration = ClanControllerRef()->ConfigurationData;
    m_model.MinMembers = 1;
    m_model.MaxMembers = configuration.MembersMaxCount;
    m_model.MinTrophiesMaxCount = configuration.MinTrophiesMaxCount;
}

Task<> ClanSearchController::SearchClan(base::CancellationToken token) {
    WebRequestControllerBase::Parameters search;
    const auto add = [&](const char* name, std::string value) { search.emplace_back(name, std::move(value)); };
    if (!m_model.Name->empty()) add("searchedName", m_model.Name);
    add("minMembersCount", base::ToText(*m_model.MinMembers));
    add("maxMembersCount", base::ToText(*m_model.MaxMembers));
    if (!m_model.CountryCode->empty()) add("countryCode", m_model.CountryCode);
    if (!m_model.RegionGroup->empty()) add("regionGroup", m_model.RegionGroup);
    add("minTrophies", base::ToText(*m_model.MinTrophies));
    add("availableForPlayerToJoin", m_model.OnlyAvailable ? "True" : "False");
    m_model.Clans = co_await ClanControllerRef()->GetClans(std::move(search), std::move(token));
}

void ClanSearchController::DeleteClan(int32_t clanId) {
    const auto isOther = [=](const ClanRecords::DetailedClanDto& clan) { return clan.Id != clanId; };
    if (auto others = m_model.Clans->FindAll(isOther); others.Count() != m_model.Clans->Count())
        m_model.Clans = std::move(others);
}

}
