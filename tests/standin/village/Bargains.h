#pragma once

#include "base/HttpMessage.h"
#include "standin/village/Realm.h"

#include <variant>

namespace StandIn::test {

/// A request of the player's client: a message to the village host, or a request to the web service.
using Word = std::variant<base::Ref<BX::Network::CmdDesc>, base::HttpRequest>;

/// A request that pays, takes or gives something.
struct Bargain {
    const BX::Network::NetMessageTypeInfo& (*Message)(); ///< null for requests to the web service
    std::function<Word(HostVillage&, Realm&)> Prepare;   ///< makes the request possible, and returns it
};

/// Returns all of them, for a village that has plenty of everything.
std::vector<Bargain> Bargains();
void Enrich(HostVillage& at);
/// Completes all tasks. Returns the ID of one whose reward can be claimed.
int32_t DoneTask(const HostVillage& at, const BXDictionary<int32_t, base::Ref<Tasks::Task>>& tasks);

}
