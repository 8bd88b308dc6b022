#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"

namespace GameServers {

/// The texts that bots write in one language. Edited by hand in content/server/people.json. "{0}" is the player's name.
struct SocialBotTexts {
    struct Answer {
        /// Beginnings of the words that this answers, in lower case. If empty, it answers any message.
        BXList<std::string> To;
        BXList<std::string> Lines;
        RECORD(Answer)
    };
    BXList<BXList<std::string>> Talks; ///< conversations; each line is written by a different bot
    BXList<Answer> Answers;            ///< the first one that fits is used
    BXList<std::string> Welcomes;      ///< to new members of a clan
    // Answers to a player who invites them to a battle group: from friends who join, from friends who can't, and from
    // strangers.
    BXList<std::string> Promises, Refusals, Conditions;
    BXList<std::string> Greetings; ///< for players who are new and haven't written yet
    RECORD(SocialBotTexts)
};
using PeopleLanguages = BXDictionary<std::string, SocialBotTexts>;

}
