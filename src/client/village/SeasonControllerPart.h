#pragma once

#include "app/web/RequestFailure.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/ControllerTasks.h"
#include "game/data/records/RewardContents.h"
#include "protocol/metagame/SeasonCommands.h"
#include "village/rewards/RewardFacade.h"

/// The common parts of the client's battle pass and league. Each mirrors data of the host, which is requested with
/// `TRequest`, and has rewards that the player can claim. The functions don't check whether a reward can be claimed:
/// PlayerActions does, and screens block input until the host has answered.
template <class TBase, class TRequest> class SeasonControllerPart : public TBase {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Token = base::CancellationToken;
    using Record = decltype(TRequest::Response::Desc);

    ActionNative<> EventOnRefresh; ///< the data has changed or a reward was claimed

    void Init(OnlineVillage& session) { m_session = &session; }
    void DeInit() {
        m_token.Dispose();
        m_loading.Dispose();
        m_session = nullptr;
    }

    /// Requests the data from the host. If the request fails, nothing changes.
    Task<> Get(Token token) {
        try {
            co_await Load(std::move(token));
        } catch (...) {
            if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
        }
    }
    virtual void Refresh(const Record& desc) = 0;

protected:
    OnlineVillage& Session() const { return *m_session; }

    /// Like Get, but throws an exception if the request fails.
    Task<> Load(Token token) {
        return m_loading.Run([&] { return RequestState(std::move(token)); });
    }

    /// The activation record for a single reward.
    static RewardActivateDesc MakeActivation(const RewardDesc& reward, const char* operation) {
        if (reward.Type() == RewardType::Choice)
            throw base::NotImplementedException(std::string(operation) + " can't use for RewardType.Choice.");
        return RewardActivateDesc(reward.Type());
    }
    /// The activation record for one of several rewards.
    static RewardActivateDesc MakeChoiceActivation(const RewardDesc& reward, int32_t selectedIndex,
                                                   const char* operation) {
        if (reward.Type() != RewardType::Choice)
            throw base::NotImplementedException(std::string(operation) + " can use only for RewardType.Choice.");
        RewardActivateDesc activation(RewardType::Choice);
        auto& choice = static_cast<ZR_Core::ChoiceRewardActivateDesc&>(*activation.ActivateDesc);
        choice.RewardIndex = selectedIndex;
        choice.RewardActivateDesc = RewardActivateDesc(
            static_cast<const ZR_Core::ChoiceRewardDesc&>(*reward.BalanceDesc).ChoiceRewards[selectedIndex].Type());
        return activation;
    }

    /// `findTakenFlag` returns the flag of the reward, or null if another season started before the answer arrived.
    template <class T>
    Task<RewardApplyDesc> ClaimReward(base::Ref<T> request, std::function<bool*()> findTakenFlag, bool applyInstantly,
                                      Token token) {
        const auto answer = co_await Session().RequestAsync(std::move(request), std::move(token));
        const RewardApplyDesc reward = answer->RewardApplyDesc;
        if (applyInstantly) RewardFacade::ApplyReward(Session(), reward);
        if (bool* const isTaken = findTakenFlag()) *isTaken = true;
        OnlineVillage::NotifyScreens(EventOnRefresh);
        co_return reward;
    }

    TokenBehaviour m_token; // for tasks in the background

private:
    Task<> RequestState(Token token) {
        const auto answer = co_await Session().RequestAsync(BX::Network::CmdDesc::Get<TRequest>(), std::move(token));
        if (m_session) Refresh(answer->Desc);
    }

    base::Ptr<OnlineVillage> m_session;
    SingleTaskBehaviour m_loading;
};
