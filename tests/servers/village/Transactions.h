#pragma once

#include "base/HttpMessage.h"
#include "servers/village/Realm.h"

#include <variant>

namespace GameServers::test {

/// A request of the player's client: a message to the village host, or a request to the web service.
using ClientRequest = std::variant<base::Ref<BX::Network::CmdDesc>, base::HttpRequest>;

/// A request that pays, takes or gives something.
struct Transaction {
    const BX::Network::NetMessageTypeInfo& (*Message)();        ///< null for requests to the web service
    std::function<ClientRequest(HostVillage&, Realm&)> Prepare; ///< makes the request possible, and returns it
};

/// Returns all transactions. The village needs plenty of everything: call MakeRich first.
std::vector<Transaction> GetTransactions();
void MakeRich(HostVillage& village);
/// Completes all of these tasks. Returns the ID of one whose reward can be claimed, or -1.
int32_t CompleteTasks(const HostVillage& village, const BXDictionary<int32_t, base::Ref<Tasks::Task>>& tasks);

}
