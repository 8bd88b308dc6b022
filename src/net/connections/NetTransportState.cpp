/*
 * Turns a transport state into JSON or text for display, leaving out what isn't set.
 */
#include "net/connections/NetTransportState.h"

#include "base/Json.h"

namespace BX::Network {

base::Json NetTransportState::ToJson() const {
    if (Status == NetTransportStatus::Open) return "NetTransportState.Open";
    if (Status == NetTransportStatus::Aborted && !Exception) return "Aborted";
    base::Json json;
    json.Set("Type", base::EnumText(Status));
    // In other states the close status may still be its initial 0, which names no reason, since
    // the reasons start at 1.
    if (Status == NetTransportStatus::IsClosing || Status == NetTransportStatus::Closed)
        json.Set("CloseStatus", base::EnumText(CloseStatus));
    if (LocalDescription) json.Set("LocalDescription", *LocalDescription);
    if (RemoteDescription) json.Set("RemoteDescription", *RemoteDescription);
    // An aborted state gets this far only with an exception.
    if (Exception) json.Set("Exception", base::ErrorText(Exception));
    return json;
}

std::string NetTransportState::ToString() const { return ToJson().ToString(); }

}
