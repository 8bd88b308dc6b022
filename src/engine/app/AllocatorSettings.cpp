#include "engine/app/AllocatorSettings.h"

#include <malloc.h>

namespace engine {

void AllocatorSettings::Configure() {
    mallopt(M_TRIM_THRESHOLD, 256 << 20); // software rendering allocates the same memory in every frame
    mallopt(M_MMAP_THRESHOLD, 32 << 20);  // avoids new pages for every picture that is loaded
    mallopt(M_ARENA_MAX, 1);              // two arenas would keep 20 MB that only loading needs, and more arenas 60 MB
}

}
