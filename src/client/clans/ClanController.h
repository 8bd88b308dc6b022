#pragma once

#include "client/connection/ApiGateway.h"
#include "client/connection/WebRequestControllerBase.h"

namespace ZR_Client::Controllers {

/// The player's clan, over the web service.
class ClanController : public WebRequestControllerBase {
public:
    std::string Url() const override { return ApiGateway::Url("metagame/clans"); }
};

}
