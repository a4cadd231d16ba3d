// What the engine library exports and the application looks up by name at run time. The engine gets all of it
// by linking the dispatch (bridge/dispatch/engine_dispatch.h); there is nothing to write there.
//
// Argument buffers are the engine's memory: the application fills one and hands it over with the call. An
// answer, and an item of a stream, is posted as bytes to a channel of the application, on any thread; the
// bytes are only borrowed. A request to the application's callback channel is posted as numbers: 1, token,
// call id asks for an answer; 0, token says that the engine has dropped the callback.
#pragma once

#include <QtGlobal>

struct EngineReply {
  quint8* bytes;
  qint32 length;
};

using EnginePostBytes = bool (*)(qint64 channel, const quint8* bytes, qint32 length);

struct EngineMessaging {
  qint32 version;
  bool (*postNumbers)(qint64 channel, const qint64* numbers, qint32 count);
};

using EngineShutdown = void (*)(void* unused);

// ENTRY(result, name, (parameters))
#define ENGINE_ENTRY_POINTS(ENTRY)                                                                 \
  /* Starts an operation; its answer goes to the channel. */                                       \
  ENTRY(void, orvo_engine_call,                                                                    \
        (qint32 operation, qint64 channel, quint8 * arguments, qint32 capacity, qint32 length))    \
  /* Runs an operation and returns its answer, to be given back with orvo_engine_release_reply. */ \
  ENTRY(EngineReply, orvo_engine_call_now,                                                         \
        (qint32 operation, quint8 * arguments, qint32 capacity, qint32 length))                    \
  ENTRY(void, orvo_engine_release_reply, (EngineReply reply))                                      \
  ENTRY(quint8*, orvo_engine_new_buffer, (qint32 capacity))                                        \
  /* Returns where the buffer is now. A new capacity of 0 frees it. */                             \
  ENTRY(quint8*, orvo_engine_resize_buffer, (quint8 * bytes, qint32 capacity, qint32 newCapacity)) \
  ENTRY(qint32, orvo_engine_content_hash, ())                                                      \
  ENTRY(qint32, orvoeditor_codegen_content_hash, ())                                               \
  /* The answer to a callback request: a status byte, then the result or the error's text. */      \
  ENTRY(void, orvo_engine_deliver_callback_output,                                                 \
        (qint32 call, quint8 * bytes, qint32 capacity, qint32 length))                             \
  ENTRY(void*, orvo_engine_wrap_callable, (void* callable, qint64 callbackChannel))                \
  ENTRY(void*, orvo_engine_unwrap_callable, (void* token))                                         \
  ENTRY(void, orvo_engine_release_callable, (void* token))                                         \
  ENTRY(void, orvo_engine_set_post, (EnginePostBytes post))                                        \
  ENTRY(qint32, orvo_engine_set_messaging, (const EngineMessaging* messaging))                     \
  /* The function to run when the application ends. */                                             \
  ENTRY(EngineShutdown, orvo_engine_shutdown_hook, ())                                             \
  ENTRY(void, engine_increment_strong_count_OrvoEditorHandle, (void* object))                      \
  ENTRY(void, engine_decrement_strong_count_OrvoEditorHandle, (void* object))                      \
  ENTRY(void, engine_increment_strong_count_MultitrackSession, (void* object))                     \
  ENTRY(void, engine_decrement_strong_count_MultitrackSession, (void* object))                     \
  ENTRY(void, engine_increment_strong_count_WaveformCache, (void* object))                         \
  ENTRY(void, engine_decrement_strong_count_WaveformCache, (void* object))

#ifdef _WIN32
#define ENGINE_EXPORT __declspec(dllexport)
#else
#define ENGINE_EXPORT __attribute__((visibility("default")))
#endif
