#include "engine/assets/trim.h"

#include <malloc.h>

void Assets::Trim()
{
    malloc_trim(0); // freed memory otherwise stays with the process
}
