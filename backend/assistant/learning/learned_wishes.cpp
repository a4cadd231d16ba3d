#include "backend/assistant/learning/learned_wishes.h"

// The linker calls them so.
extern "C" const char _binary_learned_start[], _binary_learned_end[];

QByteArrayView learnedWishes() { return {_binary_learned_start, _binary_learned_end}; }
