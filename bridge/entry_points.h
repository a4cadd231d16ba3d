// What the engine library exports and the application looks up by name at run time. The engine gets all of it
// by linking the dispatch (bridge/dispatch/engine_dispatch.h); there is nothing to write there.
//
// Argument buffers are the engine's memory: the application fills one and hands it over with the call. An
// answer, and an item of a stream, is posted as bytes to a channel of the application, on any thread; the
// bytes are only borrowed. A request to the application's callback channel is posted as numbers: 1, token,
// call id asks for an answer; 0, token says that the engine has dropped the callback.
#pragma once

#include <stdint.h>

typedef struct EngineReply {
  uint8_t* bytes;
  int32_t length;
} EngineReply;

typedef bool (*EnginePostBytes)(int64_t channel, const uint8_t* bytes, int32_t length);

typedef struct EngineMessaging {
  int32_t version;
  bool (*postNumbers)(int64_t channel, const int64_t* numbers, int32_t count);
} EngineMessaging;

typedef void (*EngineShutdown)(void* unused);

// ENTRY(result, name, (parameters))
#define ENGINE_ENTRY_POINTS(ENTRY)                                                                    \
  /* Starts an operation; its answer goes to the channel. */                                          \
  ENTRY(void, orvo_engine_call,                                                                       \
        (int32_t operation, int64_t channel, uint8_t* arguments, int32_t capacity, int32_t length))   \
  /* Runs an operation and returns its answer, to be given back with orvo_engine_release_reply. */    \
  ENTRY(EngineReply, orvo_engine_call_now,                                                            \
        (int32_t operation, uint8_t* arguments, int32_t capacity, int32_t length))                    \
  ENTRY(void, orvo_engine_release_reply, (EngineReply reply))                                         \
  ENTRY(uint8_t*, orvo_engine_new_buffer, (int32_t capacity))                                         \
  /* Returns where the buffer is now. A new capacity of 0 frees it. */                                \
  ENTRY(uint8_t*, orvo_engine_resize_buffer, (uint8_t* bytes, int32_t capacity, int32_t newCapacity)) \
  ENTRY(int32_t, orvo_engine_content_hash, (void))                                                    \
  ENTRY(int32_t, orvoeditor_codegen_content_hash, (void))                                             \
  /* The answer to a callback request: a status byte, then the result or the error's text. */         \
  ENTRY(void, orvo_engine_deliver_callback_output,                                                    \
        (int32_t call, uint8_t* bytes, int32_t capacity, int32_t length))                             \
  ENTRY(void*, orvo_engine_wrap_callable, (void* callable, int64_t callbackChannel))                  \
  ENTRY(void*, orvo_engine_unwrap_callable, (void* token))                                            \
  ENTRY(void, orvo_engine_release_callable, (void* token))                                            \
  ENTRY(void, orvo_engine_set_post, (EnginePostBytes post))                                           \
  ENTRY(int32_t, orvo_engine_set_messaging, (const EngineMessaging* messaging))                       \
  /* The function to run when the application ends. */                                                \
  ENTRY(EngineShutdown, orvo_engine_shutdown_hook, (void))                                            \
  ENTRY(void, engine_increment_strong_count_OrvoEditorHandle, (void* object))                         \
  ENTRY(void, engine_decrement_strong_count_OrvoEditorHandle, (void* object))                         \
  ENTRY(void, engine_increment_strong_count_MultitrackSession, (void* object))                        \
  ENTRY(void, engine_decrement_strong_count_MultitrackSession, (void* object))                        \
  ENTRY(void, engine_increment_strong_count_WaveformCache, (void* object))                            \
  ENTRY(void, engine_decrement_strong_count_WaveformCache, (void* object))

#ifdef _WIN32
#define ENGINE_EXPORT __declspec(dllexport)
#else
#define ENGINE_EXPORT __attribute__((visibility("default")))
#endif
