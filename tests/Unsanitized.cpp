#include <sanitizer/allocator_interface.h>

// For tests without AddressSanitizer: those that ask how much memory is taken hear of none.

extern "C" {

int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t), void (*)(const volatile void*)) {
    return 1;
}
size_t __sanitizer_get_current_allocated_bytes() { return 0; }
}
