#pragma once

#include "engine/resources/Asset.h"

/// Whom players of this edition ask for help.
class SupportSettings final : public engine::Asset {
public:
    static constexpr const char* Path = "settings/Support";

    const std::string& SupportUrl() const noexcept { return _supportUrl; }
    RECORD(SupportSettings)

private:
    std::string _supportUrl;
};
