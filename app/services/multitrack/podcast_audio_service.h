#pragma once

#include "app/attachments/recordings/podcast_attachment_queue.h"
#include "app/repositories/orvo_repository.h"

/// A recording's audio may come at any moment: it is still processed, or not downloaded yet. The text says
/// what to do first.
struct AudioNotHere : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// A recording's imported audio: where it lies, and what takes its place.
class PodcastAudioService {
 public:
  /// How long a file is once it is decoded. What its header says may be more.
  using DecodedLength = std::function<Task<double>(QString path, QString recordingId, QString fileId)>;
  static Task<double> decodedLength(QString path, QString recordingId, QString fileId);

  PodcastAudioService(std::shared_ptr<PodcastAttachmentQueue> queue, OrvoRepository versions, QString ownerId,
                      DecodedLength length = decodedLength)
      : queue_(std::move(queue)),
        versions_(std::move(versions)),
        ownerId_(std::move(ownerId)),
        length_(std::move(length)) {}

  /// The file on this computer. Throws AudioNotHere.
  Task<QString> localFile(QString recordingId) const;
  /// Puts a mix in the place of the recording's audio. It must be as long, so that edits stay where they are.
  /// Throws AudioNotHere.
  Task<> replace(QString recordingId, QString mixPath) const;

 private:
  struct Texts {
    const char* notUploaded;
    const char* notHere;
  };
  struct Audio {
    Orvo version;
    QString path;
  };
  Task<Audio> find(QString recordingId, Texts texts) const;

  std::shared_ptr<PodcastAttachmentQueue> queue_;
  OrvoRepository versions_;
  QString ownerId_;
  DecodedLength length_;
};
