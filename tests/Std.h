// The precompiled header of the tests.
#pragma once

#include "base/Std.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
