/*
 * Confirms the identity that a client claims at another network, such as Facebook or Apple, before
 * the message with the claim is handled. The middleware set up by VerifyIdentities reads the
 * claim, has a verificator check it within a time limit, and leaves the result on the sender's
 * connection. GetSenderIdentity fetches it from there, which works only while that message is
 * being handled. A claim that fails the check doesn't stop the message: the error is in the
 * Identity, for the handler to deal with. FindNetwork supplies the errors that suit the network.
 */
#include "servers/accounts/Networks.h"

#include "async/TaskFunctions.h"
#include "base/Clock.h"
#include "base/Limits.h"
#include "game/servers/SocialVerificators.h"
#include "protocol/core/MessageRateLimit.h"
#include "protocol/login/Authorization.h"
#include "protocol/metagame/Registration.h"
#include "servers/accounts/Accounts.h"

namespace GameServers {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using base::Ref;
using Duskel::Async::Task;
using enum TextMessage;

// Returns null for types that aren't in the table. The table is static, so the pointer stays valid
// and an Identity can keep it.
const Network* FindNetwork(AuthorizeType type) {
    using ZR_Core::AccountDesc;
    // Apple's row has no member of AccountDesc, so code that uses Id has to expect null.
    static constexpr Network networks[] = {
        // Type, Id, NotVerified, NotEqual, NotLinked, AlreadyLinked, LinkedElsewhere, HasAnother, Closed
        {AuthorizeType::Facebook, &AccountDesc::FacebookID, FacebookTokenNotVerified, FacebookIdNotEqual,
         FacebookAccoundNotExist, FacebookIDAlreadyUsed, FacebookIDAlreadyUsed,
         AccountAlreadyConnectedToAnotherFacebookID, FacebookTokenNotVerified},
        {AuthorizeType::Vkontakte, &AccountDesc::VKID, VKTokenNotVerified, VKIdNotEqual, VKAccoundNotExist,
         VKIDAlreadyUsed, VKIDAlreadyUsed, AccountAlreadyConnectedToAnotherVKID, VkDeprecated},
        {AuthorizeType::GameCenter, &AccountDesc::GameCenterID, GameCenterNotVerified, GameCenterNotVerified,
         GameCenterAccountNotExist, GameCenterIDAlreadyUsed, GameCenterIDAlreadyUsed,
         AccountAlreadyConnectedToAnotherGameCenterID, GameCenterDeprecated},
        {AuthorizeType::Apple, nullptr, AppleIdentityTokenIsNotValid, AppleIdentityTokenIsNotValid,
         AppleUserAccountDoesNotExist, AppleUserAlreadyRegisteredWithSameId, AppleUserAlreadyLinkedAnotherAccount,
         AppleUserAlreadyLinkedAnotherAccount, AppleIdentityTokenIsNotValid},
    };
    const auto* const found = std::ranges::find(networks, type, &Network::Type);
    return found == std::end(networks) ? nullptr : found;
}

namespace {

/// The identity that a client claims, and its proof.
struct Claim {
    AuthorizeType Network{}; ///< 0 if the message claims none
    std::string Id, Token;
    ZR_Core::GameCenterData GameCenter = {};
    bool HasCode = false; ///< whether Apple's authorization code was sent
};

// Only the presence of the authorization code is noted, since VerifyAppleAsync asks for nothing
// more.
Claim ReadClaim(const ZR_Core::AppleCredentialsData& credentials) {
    return {.Network = AuthorizeType::Apple,
            .Id = credentials.AppleUserId,
            .Token = credentials.AppleIdentityToken,
            .HasCode = !credentials.AppleAuthorizationCode.empty()};
}

/// Reads the claim of a login or a registration. Both messages have the same members, and encrypt the tokens
/// of Facebook and Vkontakte like passwords.
template <class M> Claim ReadClaim(const M& message, AuthorizeType network) {
    switch (network) {
    case AuthorizeType::Facebook:
        return {network, message.FacebookData.FacebookID, DecryptPassword(message.FacebookData.FacebookToken)};
    case AuthorizeType::Vkontakte: return {network, message.VKData.VKID, DecryptPassword(message.VKData.VKToken)};
    case AuthorizeType::GameCenter:
        // The signature alone isn't enough: checking it also takes the name, salt, timestamp and
        // key address.
        return {network, message.GameCenterData.ID, message.GameCenterData.Signature, message.GameCenterData};
    case AuthorizeType::Apple: return ReadClaim(message.AppleCredentialsData);
    // Leaves Network at 0, for which the middleware passes the message on without a check.
    default: return {};
    }
}

AuthorizeType ToAuthorizeType(RegisterType type) {
    switch (type) {
    case RegisterType::Facebook: return AuthorizeType::Facebook;
    case RegisterType::Vkontakte: return AuthorizeType::Vkontakte;
    case RegisterType::GameCenter: return AuthorizeType::GameCenter;
    case RegisterType::AppleID: return AuthorizeType::Apple;
    // Registrations by e-mail end up here and so carry no claim.
    default: return {};
    }
}

Claim ReadClaim(const CmdDesc& message) {
    if (const auto* login = dynamic_cast<const CmdAuthorizeDesc*>(&message))
        return ReadClaim(*login, login->AuthorizeType);
    if (const auto* registration = dynamic_cast<const CmdRegisterAccountDesc*>(&message))
        return ReadClaim(*registration, ToAuthorizeType(registration->RegisterType));
    // Unlike in logins and registrations, this token is taken as it comes, without
    // DecryptPassword.
    if (const auto* link = dynamic_cast<const CmdLinkFacebookDesc*>(&message))
        return {AuthorizeType::Facebook, link->FacebookID, link->Token};
    if (const auto* link = dynamic_cast<const CmdLinkGameCenterDesc*>(&message))
        return {AuthorizeType::GameCenter, link->GameCenterData.ID, link->GameCenterData.Signature,
                link->GameCenterData};
    if (const auto* link = dynamic_cast<const CmdLinkAppleDesc*>(&message)) return ReadClaim(link->AppleCredentials);
    return {};
}

Task<Identity> VerifyAppleAsync(Claim claim) {
    const Network* const apple = FindNetwork(AuthorizeType::Apple);
    const auto identity = co_await ZR_Core::AppleVerificator::ReadIdentityTokenAsync(claim.Token);
    // The first failure counts: an expired token without a code gives AppleIdentityTokenExpired. A
    // token that expires at this very moment has already expired.
    TextMessage error = None;
    if (!identity || identity->UserID != claim.Id)
        error = AppleIdentityTokenIsNotValid;
    else if (identity->Expires <= base::Clock::Device().UtcNow())
        error = AppleIdentityTokenExpired;
    else if (!claim.HasCode)
        error = AppleAuthorizationCodeIsNotValid;
    co_return Identity{apple, claim.Id, error};
}

/// Returns the ID that the service confirms.
Task<std::optional<std::string>> VerifyIdAsync(Claim claim) {
    using namespace ZR_Core;
    // No service is asked about an empty ID or token; the claim then counts as not verified.
    if (claim.Id.empty() || claim.Token.empty()) co_return std::nullopt;
    if (claim.Network == AuthorizeType::Facebook)
        co_return co_await FacebookVerificator::GetFacebookIdByTokenAsync(claim.Token);
    if (claim.Network == AuthorizeType::Vkontakte) co_return co_await VKVerificator::GetVkIdByTokenAsync(claim.Token);
    // What remains is Game Center, as VerifyAsync has already branched off Apple.
    const GameCenterData& player = claim.GameCenter;
    const bool isGenuine =
        co_await GameCenterVerificator::ValidateSignatureAsync({.BundleId = GameCenterVerificator::BundleId,
                                                                .GameCenterID = player.ID,
                                                                .Name = player.Name,
                                                                .PublicKeyUrl = player.PublicKeyUrl,
                                                                .Signature = player.Signature,
                                                                .Salt = player.Salt,
                                                                .Timestamp = player.Timestamp});
    // This is the claimed ID itself, so a Game Center claim never ends in NotEqual.
    co_return isGenuine ? std::optional(player.ID) : std::nullopt;
}

Task<Identity> VerifyAsync(Claim claim) {
    if (claim.Network == AuthorizeType::Apple) co_return co_await VerifyAppleAsync(claim);
    const Network* const network = FindNetwork(claim.Network);
    const std::optional<std::string> id = co_await VerifyIdAsync(claim);
    // If the service confirms 34 for a claimed 12, the error is NotEqual; without a confirmed ID
    // it is NotVerified. The Identity holds the claimed ID in each case.
    co_return Identity{network, claim.Id, !id ? network->NotVerified : *id != claim.Id ? network->NotEqual : None};
}

/// If the service doesn't respond in time, the identity isn't confirmed. The client has to get the answer before its
/// request times out.
Task<Identity> VerifyWithTimeoutAsync(Claim claim) {
    constexpr std::chrono::seconds Timeout{8};
    base::CancellationSource timeoutCancellation;
    // Gets its own copy of the claim, since the task may still be running after the timeout, when
    // this coroutine has ended.
    const Task<Identity> answer = VerifyAsync(claim);
    co_await Duskel::Async::WhenAny({answer, Duskel::Async::Delay(Timeout, timeoutCancellation.Token())});
    timeoutCancellation.Cancel();
    // Asks the task itself, so an answer that arrives together with the timeout still counts.
    if (answer.IsCompleted()) co_return answer.GetResult();
    const Network* const network = FindNetwork(claim.Network);
    co_return Identity{network, claim.Id, network->NotVerified};
}

struct CheckedIdentity : base::Object {
    Identity Value;
};

// Takes its arguments by value because they have to last across each co_await, when the references
// that the middleware got may be gone.
Task<NetMessageHandleResult> VerifyBeforeHandling(Ref<CmdDesc> message, Claim claim, HandleNetMessage next) {
    const auto sender = message->ReceiveInfo().Connection.Lock();
    // Without a connection there is nowhere to leave the result, so the handler will get an empty
    // Identity.
    if (!sender) co_return co_await next(message);
    const auto checked = base::Make<CheckedIdentity>();
    checked->Value = co_await VerifyWithTimeoutAsync(std::move(claim));
    sender->Data.Set(checked);
    const NetMessageHandleResult result = co_await next(message);
    // Cleared so that a later message on this connection can't use the identity of this one.
    sender->Data.Set(Ref<CheckedIdentity>());
    co_return result;
}

}

void VerifyIdentities(NetworkConnection& server) {
    server.UseMiddleware([](const Ref<CmdDesc>& message, const HandleNetMessage& next) {
        const Claim claim = ReadClaim(*message);
        if (claim.Network == AuthorizeType()) return next(message);
        // Comes before the verification, so that a message refused here costs no request to a
        // service.
        CheckMessageRate(*message, base::Limits::IdentityCost);
        return VerifyBeforeHandling(message, claim, next);
    });
}

Identity GetSenderIdentity(const CmdDesc& message) {
    const auto sender = message.ReceiveInfo().Connection.Lock();
    const auto checked = sender ? sender->Data.Find<CheckedIdentity>() : nullptr;
    // Empty if the sender has disconnected or its message had no claim, so callers have to test
    // Network first.
    return checked ? checked->Value : Identity();
}

}
