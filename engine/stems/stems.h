#pragma once

#include <condition_variable>
#include <functional>
#include <optional>
#include <set>
#include <thread>

#include "engine/edit/editor.h"
#include "engine/listening/sound.h"
#include "engine/listening/voice_model.h"
#include "engine/media/job.h"
#include "engine/stems/kept_layer.h"

namespace engine {

/// Renders the layers of a project's sounds: what lies behind the voices, where it was separated or has
/// another level, and the thumps where they are taken out. These are kept beside the project: they are found
/// once. A thread of its own renders what the open edit needs, the playhead's window first; while it is
/// paused, only what changes the sound that is about to be played. What an export or a tool lacks, and what
/// playback begins with, they render themselves. Any thread may use it; only what takes a job takes time.
class Stems {
 public:
  enum class Kind { Background, Thumps };
  enum class State { Idle, Filling, Complete, NoModel, DiskFull, Failed };
  struct Status {
    State state = State::Idle;
    uint64_t filled = 0;  ///< frames of the background
    uint64_t total = 0;
    uint64_t epoch = 0;  ///< another value: more is rendered
    std::string reason;  ///< of a failure
  };
  struct Listener {
    std::function<void()> changed;                        ///< more can be heard
    std::function<std::optional<SoundPlace>()> playhead;  ///< what is heard now
    /// What playback comes to next, in order; nothing while it rests.
    std::function<std::vector<PlaceRange>()> ahead = [] { return std::vector<PlaceRange>(); };
  };

  /// The thread calls the listener.
  Stems(std::filesystem::path folder, Listener listener)
      : folder_(std::move(folder)), listener_(std::move(listener)) {}
  ~Stems() { close(); }
  void close();

  /// Where the model is that voices are told apart with. It is read when it is needed, or with
  /// checkVoiceModel(), which throws EngineError when there is none.
  void setVoiceModel(std::filesystem::path path);
  void checkVoiceModel() { voiceModel(); }
  void setPaused(bool isPaused);
  /// Playback has begun.
  void follow();
  /// What the open edit sounds like from now on.
  void setEdit(const Snapshot& edit);

  std::shared_ptr<const Layers> layers() const;
  Status status() const;
  /// What there is of the background.
  std::vector<PlaceRange> covered() const;
  /// The windows that are still to come for some places, whole.
  std::vector<PlaceRange> missing(std::span<const PlaceRange> places, Kind kind = Kind::Background) const;
  /// Renders the background of some places before all others; isReady(ticket) tells when it is there.
  uint64_t request(std::span<const PlaceRange> places);
  bool isReady(uint64_t ticket) const;

  /// Renders what is missing of some places. The job advances by frames. Throws EngineError, and
  /// CancelledError with the message.
  void render(Kind kind, const Snapshot& edit, std::span<const PlaceRange> places, Job& job,
              const char* cancelled);
  /// Renders the thumps of all its sounds, whether they are taken out or not.
  void renderThumps(Snapshot edit, Job& job, const char* cancelled);
  /// The edit with every layer that is heard between two frames of its timeline. Throws as render() does.
  Snapshot complete(Snapshot edit, uint64_t from, uint64_t to, Job& job, const char* cancelled);
  /// Whether anybody hears something behind the voices in some places, by at most 6 of their windows.
  bool hearsBackground(const Snapshot& edit, std::span<const PlaceRange> places, Job& job);

 private:
  struct Window {
    Kind kind = Kind::Background;
    uint32_t source = 0;
    size_t index = 0;

    PlaceRange range() const {
      const SoundPlace start = placeIn(source, index * LayerFile::kWindow);
      return {start, start + LayerFile::kWindow};
    }
    auto operator<=>(const Window&) const = default;
  };
  using Windows = std::set<Window>;

  static void add(Kind kind, PlaceRange places, Windows& windows);
  /// Those that hold words without their plosives.
  static Windows softWindows(const EditList& list);
  /// Those that change what is heard in some places.
  static Windows heardIn(const Snapshot& edit, const Windows& soft, std::span<const PlaceRange> places);

  // With mutex_ held.
  bool has(const Window& window) const;
  bool haveAll(const Windows& windows) const;
  std::optional<Window> next(std::optional<SoundPlace> playhead, std::span<const PlaceRange> ahead) const;
  void renewLayers();

  /// While it lives, its thread renders a window, which takes 150 MB: one at a time, in the order of asking.
  class Turn;

  void run();
  void render(const Windows& windows, const Snapshot& edit, Job& job, const char* cancelled);
  /// Within a turn.
  void render(const Window& window, const Snapshot& edit);
  listening::Samples thumpsOf(const Window& window, const Source& source);
  listening::Samples backgroundOf(const Window& window, const Snapshot& edit, const LayerFile& file);
  std::shared_ptr<LayerFile> fileOf(const Window& window, uint64_t frames);
  std::shared_ptr<const listening::VoiceModel> voiceModel();

  const std::filesystem::path folder_;
  const Listener listener_;
  std::map<uint32_t, KeptLayer> keptThumps_;  ///< For who has the turn.

  mutable std::mutex mutex_;
  std::condition_variable turnEnded_;
  uint64_t turnsAsked_ = 0;
  uint64_t turnsEnded_ = 0;
  std::condition_variable wake_;
  std::thread worker_;
  bool isEnding_ = false;
  bool isPaused_ = true;
  bool isFollowing_ = false;  ///< playback has begun since the thread looked ahead
  std::filesystem::path modelPath_;
  std::shared_ptr<const listening::VoiceModel> model_;  ///< null until it is needed
  std::optional<Snapshot> edit_;
  Windows soft_;                        ///< of its words
  std::vector<PlaceRange> background_;  ///< that is to be there
  Windows wanted_;
  std::vector<Windows> requests_;  ///< by ticket
  std::map<std::pair<Kind, uint32_t>, std::shared_ptr<LayerFile>> files_;
  std::shared_ptr<const Layers> layers_ = std::make_shared<const Layers>();
  uint64_t epoch_ = 0;
  State failure_ = State::Idle;  ///< Idle: none
  std::string reason_;
};

}  // namespace engine
