#pragma once

#include "core/utils/Singleton.h"

namespace BX::Core::Serialization {

/// Made from the developer menu. Records describe their own binary form, so nothing is left for it to do or to keep.
class BinarySerializator : public Singleton<BinarySerializator> {};

}
