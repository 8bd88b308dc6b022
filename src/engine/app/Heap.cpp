#include "engine/app/Heap.h"

#include <malloc.h>

namespace engine {

void Heap::Configure() {
    mallopt(M_TRIM_THRESHOLD, 256 << 20); // drawing by software asks for the same memory in each frame
    mallopt(M_MMAP_THRESHOLD, 32 << 20);  // nor do pictures that arrive on a screen bring new pages each time
    mallopt(M_ARENA_MAX, 1);              // a second one keeps 20 MB that loading once needed, and more of them 60
}

}
