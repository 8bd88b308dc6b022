#pragma once

#include "core/utils/Singleton.h"

namespace BX::Core::Serialization {

/// Created by the developer menu. Records describe their own binary format, so this class has no functions or data.
class BinarySerializator : public Singleton<BinarySerializator> {};

}
