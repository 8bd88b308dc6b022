#pragma once

#include "village/session/SmileyControllerBase.h"

class SmileyControllerClient : public SmileyControllerBase {};
