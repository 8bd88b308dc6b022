#include <sanitizer/allocator_interface.h>

// For builds without AddressSanitizer: tests that ask for the allocated memory get 0.

extern "C" {

int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t), void (*)(const volatile void*)) {
    return 1;
}
size_t __sanitizer_get_current_allocated_bytes() { return 0; }
}
