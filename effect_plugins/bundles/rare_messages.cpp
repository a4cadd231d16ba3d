// The framework has a thread that looks for messages a thousand times a second, as long as an effect lives.
// That costs several times what the effects themselves do.
#include "effect_plugins/juce_headers.h"

extern "C" {

// NOLINTBEGIN(bugprone-reserved-identifier): the linker calls them so.
bool __real__ZN4juce32dispatchNextMessageOnSystemQueueEb(bool returnIfNoPendingMessages);

bool __wrap__ZN4juce32dispatchNextMessageOnSystemQueueEb(bool returnIfNoPendingMessages) {
  if (__real__ZN4juce32dispatchNextMessageOnSystemQueueEb(returnIfNoPendingMessages)) return true;
  // Not on a thread of the host, which looks when it has to.
  if (juce::Thread::getCurrentThread() != nullptr) juce::Thread::sleep(10);
  return false;
}
// NOLINTEND(bugprone-reserved-identifier)
}
