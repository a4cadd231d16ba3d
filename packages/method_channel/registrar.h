#pragma once

#include <cstddef>
#include <cstdint>

/// What the desktop shell hands to a native plug-in at registration: plain C, so that the two may come from
/// different compilers. Everything here is called on one thread, which isn't the window's.
extern "C" {

/// Takes the bytes of an answer, during the call only. No bytes: the method isn't implemented.
typedef void (*OrvoReply)(void* question, const uint8_t* bytes, size_t size);

/// Answers a message through `reply`, once, now or later from another thread: the next message waits for it.
/// The bytes live as long as the call.
typedef void (*OrvoMessageHandler)(void* context, const uint8_t* bytes, size_t size, OrvoReply reply,
                                   void* question);

struct OrvoRegistrar {
  void* shell;
  /// Sends the messages of the channel to `handler`.
  void (*setMessageHandler)(void* shell, const char* channel, OrvoMessageHandler handler, void* context);
  /// Gives the plug-in to the shell, which destroys it at its own end.
  void (*addPlugin)(void* shell, void* plugin, void (*destroy)(void* plugin));
};
}
