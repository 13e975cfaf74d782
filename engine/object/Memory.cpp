/*
 * Tunes glibc's malloc and trims its free memory on request.
 */
#include "engine/object/Memory.h"

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace Engine {

#ifdef __GLIBC__
void Memory::Install() {
    // Setting this by hand also stops glibc from raising the threshold itself as large blocks are
    // freed.
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);
    mallopt(M_ARENA_MAX, 2);
}
void Memory::GiveBackFreed() { malloc_trim(0); }
#else
void Memory::Install() {}
void Memory::GiveBackFreed() {}
#endif

}
