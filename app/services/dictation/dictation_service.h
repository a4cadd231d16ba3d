#pragma once

#include <QUrl>

#include "app/services/dictation/microphone.h"

/// Writes down what somebody says: the back end hears it and answers with the words.
class DictationService {
 public:
  struct Events {
    /// All words so far. They may still change.
    std::function<void(const QString& words)> heard;
    /// The last words have come.
    std::function<void()> done;
    std::function<void(const QString& reason)> failed;
  };
  struct Services {
    Microphone& microphone;
    std::function<QUrl()> backend;  ///< Its base address.
    std::function<Task<QString>()> accessToken;
  };
  explicit DictationService(Services services) : services_(std::move(services)) {}

  /// One dictation. Gone without finish(), it ends without a word.
  class Dictation {
   public:
    virtual ~Dictation() = default;
    /// Nothing more is said: the last words come, and the dictation is done.
    virtual void finish() = 0;
  };
  /// Null when there is no microphone. Throws when nobody is signed in.
  Task<std::unique_ptr<Dictation>> listen(Events events);

 private:
  const Services services_;
};
