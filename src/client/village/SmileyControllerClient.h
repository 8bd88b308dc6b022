#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "client/village/Forward.h"
#include "village/session/SmileyControllerBase.h"

/// The player's emotes. Actions are requested from the host and take effect when it answers. PlayerActions checks
/// first whether they are possible.
class SmileyControllerClient final : public SmileyControllerBase {
public:
    using Token = base::CancellationToken;

    Duskel::Async::Task<> GetSmileysAsync(Token token);
    Duskel::Async::Task<> BuyAsync(SmileyType smiley, Token token);
    /// Replaces one of the emotes for battles.
    Duskel::Async::Task<> AddWithReplacementToSmileysUsedInBattleAsync(SmileyType additionSmiley,
                                                                       SmileyType replaceableSmiley, Token token);

private:
    template <class T>
    Duskel::Async::Task<base::Ref<typename T::Response>> AskAsync(base::Ref<T> request, const char* operation,
                                                                  Token token);
};
