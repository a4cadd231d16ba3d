// The framework has a thread that looks for messages a thousand times a second, as long as an effect lives.
// That costs several times what the effects themselves do.
#include <poll.h>

#include <vector>

#include "effect_plugins/juce_headers.h"
#include "juce_events/native/juce_linux_EventLoopInternal.h"

/// Returns at once when there is one: whoever makes or ends an effect waits for its answer.
static void waitForMessage() {
  std::vector<pollfd> sources;
  for (const int source : juce::LinuxEventLoopInternal::getRegisteredFds())
    sources.push_back({source, POLLIN, 0});
  poll(sources.data(), sources.size(), 10);
}

extern "C" {

// NOLINTBEGIN(bugprone-reserved-identifier): the linker calls them so.
bool __real__ZN4juce32dispatchNextMessageOnSystemQueueEb(bool returnIfNoPendingMessages);

bool __wrap__ZN4juce32dispatchNextMessageOnSystemQueueEb(bool returnIfNoPendingMessages) {
  if (__real__ZN4juce32dispatchNextMessageOnSystemQueueEb(returnIfNoPendingMessages)) return true;
  // Not on a thread of the host, which looks when it has to.
  if (juce::Thread::getCurrentThread() == nullptr) return false;
  waitForMessage();
  return __real__ZN4juce32dispatchNextMessageOnSystemQueueEb(returnIfNoPendingMessages);
}
// NOLINTEND(bugprone-reserved-identifier)
}
