/*
 * Reading the state throws as well as drawing, all with the same Message, so no call returns a
 * number that a rule could go on with.
 */
#include "core/random/invalid_random.h"

#include "core/support/errors.h"

namespace morvik {

int64_t InvalidRandom::GetState() const { throw GameLogicException(Message); }
int32_t InvalidRandom::NextInt(int32_t) { throw GameLogicException(Message); }
int32_t InvalidRandom::NextInt(int32_t, int32_t) { throw GameLogicException(Message); }
int32_t InvalidRandom::NextInt() { throw GameLogicException(Message); }
bool InvalidRandom::NextBool(int32_t) { throw GameLogicException(Message); }

}  // namespace morvik
