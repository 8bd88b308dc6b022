#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "client/village/Forward.h"
#include "village/session/SmileyControllerBase.h"

/// The player's emotes. What he does with them is asked of the host, and happens with his answer. Screens ask first
/// whether it is possible.
class SmileyControllerClient final : public SmileyControllerBase {
public:
    using Token = base::CancellationToken;

    Duskel::Async::Task<> GetSmileysAsync(Token token);
    Duskel::Async::Task<> BuyAsync(SmileyType smiley, Token token);
    /// One takes the place of another in battles.
    Duskel::Async::Task<> AddWithReplacementToSmileysUsedInBattleAsync(SmileyType additionSmiley,
                                                                       SmileyType replaceableSmiley, Token token);

private:
    template <class T>
    Duskel::Async::Task<base::Ref<typename T::Response>> AskAsync(base::Ref<T> question, const char* operation,
                                                                  Token token);
};
