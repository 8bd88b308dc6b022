#include "engine/app/Heap.h"

#include <malloc.h>

namespace engine {

void Heap::Configure() {
    mallopt(M_TRIM_THRESHOLD, 256 << 20); // drawing by software asks for the same memory in each frame
    mallopt(M_MMAP_THRESHOLD, 32 << 20);  // nor do pictures that arrive on a screen bring new pages each time
    mallopt(M_ARENA_MAX, 2);              // each thread would keep what it once needed to load something: 60 MB
}

}
