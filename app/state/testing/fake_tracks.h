#pragma once

#include <algorithm>

#include "bridge/handles/multitrack_session.h"
#include "bridge/handles/waveform_cache.h"
#include "core/files/files.h"
#include "core/values/json.h"
#include "testing/fake_engine.h"

/// The engine's side of multitrack preparations for tests. Every track lasts 10 seconds; what it is told
/// is noted.
struct FakeTracks {
  struct Track {
    QString id;
    double offset = 0;
  };
  struct Session {
    std::vector<Track> tracks;
  };

  FakeTracks() {
    using namespace multitrack_operation;
    engine.on<cache_operation::newInstance>(
        [this](const QString&) { return engine.handle<WaveformCache>(cache); });
    engine.on<cache_operation::changes>([](int&, const ChangeSink&) {});
    engine.on<cache_operation::close>([](int&) {});

    engine.on<newInstance>([this] { return engine.handle<MultitrackSession>(std::make_shared<Session>()); });
    engine.on<setWaveformCache>([](Session&, const WaveformCache&) {});
    engine.on<load>([](Session& session, const QByteArray& project) {
      const Json state = parseJson(project);
      for (const Json& track : state["tracks"])
        session.tracks.push_back({QString::fromStdString(track["id"]), track["offset"]});
    });
    engine.on<saveBytes>([this](Session& session) {
      if (failsToSave) throw EngineException("no room");
      told << "save";
      return stateOf(session);
    });
    engine.on<stateJson>([](Session& session) { return QString::fromUtf8(stateOf(session)); });
    engine.on<attachFile>([this](Session& session, const QString& id, const QString& name,
                                 const QString& source, const QString&) {
      if (readFile(source) == "damaged") throw EngineException("It is damaged");
      told << "attach " + name;
      if (std::ranges::find(session.tracks, id, &Track::id) == session.tracks.end())
        session.tracks.push_back({id});
    });
    engine.on<removeTrack>([](Session& session, const QString& id) {
      std::erase_if(session.tracks, [&](const Track& track) { return track.id == id; });
    });
    engine.on<cancelImport>([](Session&) {});
    engine.on<lockTiming>([this](Session&) { told << "lock"; });
    engine.on<editTrack>([this](Session& session, const QString& id, double offset, bool, const QString&,
                                std::optional<float>) {
      told << QStringLiteral("edit %1").arg(offset);
      std::ranges::find(session.tracks, id, &Track::id)->offset = offset;
    });
    engine.on<previewTrack>(
        [this](Session&, const QString&, double offset, bool, const QString&, std::optional<float>) {
          told << QStringLiteral("preview %1").arg(offset);
        });

    engine.on<configureDravelor>([](Session&, const QString&) {});
    engine.on<renderDereverb>([](Session&) { return true; });
    engine.on<cancelDereverb>([](Session&) {});
    engine.on<dereverbProgress>([](Session&) { return std::optional<DereverbProgress>(); });
    engine.on<pruneDereverb>([](Session&) {});
    engine.on<cancelAutoMix>([](Session&) {});
    engine.on<stopWaveforms>([](Session&) {});
    engine.on<render>([this](Session&, const QString&, Reply<void> reply) { rendering = reply; });
    engine.on<renderProgress>([](Session&) { return 5.0; });
    engine.on<cancelRender>([this](Session&) {
      if (rendering) std::exchange(rendering, std::nullopt)->fail("Cancelled");
    });

    engine.on<play>([this](Session&, double from, const std::optional<QString>& track) {
      told << QStringLiteral("play %1 from %2").arg(track ? "a track" : "the mix").arg(from);
      plays = true;
    });
    engine.on<multitrack_operation::pause>([this](Session&) { plays = false; });
    engine.on<seek>([this](Session&, double to) { told << QStringLiteral("seek %1").arg(to); });
    engine.on<position>([this](Session&) { return playhead; });
    engine.on<isPlaying>([this](Session&) { return plays; });
    engine.on<playbackError>([](Session&) { return std::optional<QString>(); });
  }

  static QByteArray stateOf(const Session& session) {
    Json state{{"tracks", Json::array()}, {"duration", 0}};
    for (const Track& track : session.tracks) {
      state["tracks"].push_back({{"id", track.id.toStdString()},
                                 {"name", "track"},
                                 {"duration", 10},
                                 {"offset", track.offset},
                                 {"muted", false},
                                 {"points", Json::array()}});
      state["duration"] = std::max(state["duration"].get<double>(), track.offset + 10);
    }
    return toJsonText(state);
  }
  QStringList takeTold() { return std::exchange(told, {}); }

  FakeEngine engine;
  std::shared_ptr<int> cache = std::make_shared<int>();
  QStringList told;
  bool failsToSave = false;
  std::optional<Reply<void>> rendering;  ///< Answers once the test says so.
  double playhead = 0;
  bool plays = false;
};
