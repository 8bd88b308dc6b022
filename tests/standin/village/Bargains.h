#pragma once

#include "base/HttpMessage.h"
#include "standin/village/Realm.h"

#include <variant>

namespace StandIn::test {

/// What a player's client says: a message to the village host, or a question to the web service.
using Word = std::variant<base::Ref<BX::Network::CmdDesc>, base::HttpRequest>;

/// Something that pays, takes or gives.
struct Bargain {
    const BX::Network::NetMessageTypeInfo& (*Message)(); ///< null when it is asked over the web
    std::function<Word(HostVillage&, Realm&)> Prepare;   ///< sees to it that he can do it now, and returns the word
};

/// All that there are, for a village that has plenty.
std::vector<Bargain> Bargains();
void Enrich(HostVillage& at);
/// Completes them all. The number of one whose reward he can take.
int32_t DoneTask(const HostVillage& at, const BXDictionary<int32_t, base::Ref<Tasks::Task>>& tasks);

}
