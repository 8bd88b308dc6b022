#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"

namespace StandIn {

/// What bots write in a language. People write it in content/server/people.json. "{0}" is the player's name.
struct PeopleTexts {
    struct Answer {
        BXList<std::string> To; ///< how words begin that it answers, in small letters; none: it answers all
        BXList<std::string> Lines;
        RECORD(Answer)
    };
    BXList<BXList<std::string>> Talks; ///< each line is said by another one
    BXList<Answer> Answers;            ///< the first one that fits
    BXList<std::string> Welcomes;      ///< to new members of a clan
    // Answers to a player who wants them in his battle group: to a friend, to one when they can't, and to a stranger.
    BXList<std::string> Promises, Refusals, Conditions;
    BXList<std::string> Greetings; ///< to who has just begun, and hasn't written yet
    RECORD(PeopleTexts)
};
using PeopleLanguages = BXDictionary<std::string, PeopleTexts>;

}
