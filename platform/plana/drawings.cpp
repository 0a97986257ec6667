/*
 * Hands out the one Drawings_i, which is made at the first call.
 */
#include "plana/drawings.h"

drawings::Drawings_i* drawings::Drawings_i::Get(int) {
    static Drawings_i all;
    return &all;
}
