#pragma once

#include "village/contests/ChallengeController.h"

class ChallengeControllerClient : public ChallengeController {};
