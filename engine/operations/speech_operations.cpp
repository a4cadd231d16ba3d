// Corrections that are spoken anew, and their takes.

#include "bridge/wire/engine_failures.h"
#include "core/values/new_id.h"
#include "engine/edit/words/spoken_units.h"
#include "engine/listening/noise.h"
#include "engine/media/wav.h"
#include "engine/operations/execution_context.h"
#include "engine/operations/operations.h"
#include "engine/project/sound_file.h"
#include "engine/speech/speech_plan.h"

namespace engine {

namespace {

constexpr double kAroundTake = 0.5 * kWorkingRate;  ///< frames that are heard on both sides of a take
const QList<int> kFirstTakes = {0, 1, 2};

/// The steady noise of a place for new words.
std::vector<float> backgroundOf(const SpeechPlan& plan, const Material& material) {
  if (plan.around.empty()) return {};
  const Unit& beside = plan.around[std::min(plan.wordsBefore, plan.around.size() - 1)];
  const auto& sound = material.source(beside.source).sound;
  if (!sound) return {};
  return listening::backgroundAt(listening::RecordedSound(sound), beside.soundStart());
}

/// With the noise of its place. Its sound has no file in the project until it is saved.
NewTake newTake(int number, const SpokenTake& take, const std::vector<float>& background) {
  const auto file = std::filesystem::temp_directory_path() / (newId() + ".wav").toStdString();
  const auto temporary = qScopeGuard([&] {
    std::error_code ignored;
    std::filesystem::remove(file, ignored);
  });
  // Nobody needs it after a power cut, so nobody waits for the disk.
  const auto written = [&](const WavFormat& format, const std::string& samples) {
    const WavHeader header = makeWavHeader(format, samples.size() / format.frameBytes());
    File target = File::create(file);
    target.write(header.data(), header.size(), 0);
    target.write(samples.data(), samples.size(), header.size());
    return openSound(file);
  };
  auto spoken = written({uint32_t(take.samplesPerMs) * 1000, 1, 16}, take.sound.toStdString());
  if (!background.empty()) {
    const listening::RecordedSound alone(spoken);
    listening::Samples samples = alone.read({0, alone.frames()});
    const listening::Samples noise = listening::missingNoise(alone, background);
    std::ranges::transform(samples, noise, samples.begin(), std::plus());
    constexpr uint32_t kBytes = WavFormat().bitsPerSample / 8;
    std::string packed(samples.size() * kBytes + 2, 0);
    packSamples(samples.data(), samples.size(), kBytes, reinterpret_cast<uint8_t*>(packed.data()));
    packed.resize(packed.size() - 2);
    spoken = written({}, packed);
  }
  // The name tells a later session which take it is.
  Source sound = {.id = newId(),
                  .unitsId = newId(),
                  .name = QString::number(number),
                  .isImported = true,
                  .frames = spoken->frames(),
                  .sound = spoken};
  return {number, take.words, std::move(sound)};
}

/// Puts the takes into the edit's material.
std::vector<Takes::Take> take(const NewTakes& takes, const Editor& editor, const Unit& like) {
  Material& material = *editor.state().material;
  std::vector<Takes::Take> result;
  for (const NewTake& take : takes)
    result.push_back({take.number, unitsOf(take.words, material.addSource(take.sound), material, like)});
  return result;
}

TtsPreviewStateDto stateOf(Project& project, uint64_t group) {
  const Editor& editor = project.editor();
  const Takes::Group& takes = project.takes().of(group, editor);
  TtsPreviewStateDto state = {.groupId = group,
                              .count = quint32(takes.takes.size()),
                              .selected = project.takes().chosen(group, editor)};
  for (size_t i = 0; i < takes.takes.size(); ++i) state.replacedWordCounts.append(takes.replacedWords);
  state.correctionText = takes.text;
  return state;
}

/// In turn with the edits: lets the back end speak, which holds nobody up, then `finish(takes)` answer in
/// turn again.
template <class Result, class Finish>
void speakBeside(const std::shared_ptr<Project>& project, const Reply<Result>& reply,
                 const std::shared_ptr<Job>& job, const SpeechPlan& plan, const QList<int>& numbers,
                 Finish finish) {
  const auto speak = [=, material = project->editor().state().material,
                      recording = project->place().recordingId.value_or(QString())] {
    SpeechRequest request = withSound(plan, *material, numbers);
    request.recording = recording;
    const SpeechAnswer answer = project->speechBackend().speak(request, *job);
    MarkedStretches beside;
    for (const Unit& word : plan.around) beside.set(recorded(soundOf(word)), {});
    const auto besideDb = loudnessOf(beside, *material);
    const std::vector<float> background = backgroundOf(plan, *material);
    NewTakes takes;
    for (qsizetype i = 0; i < numbers.size(); ++i) {
      takes.push_back(newTake(numbers[i], answer.takes[i], background));
      if (!besideDb) continue;
      takes.back().sound.beside = beside;
      takes.back().sound.besideDb = *besideDb;
    }
    return takes;
  };
  besideEdits(project, reply, speak, [=](const NewTakes& takes) {
    job->throwIfCancelled(kSpeechCancelled);
    return finish(takes);
  });
}

std::vector<Unit> wordsIn(const Editor& editor, Editor::Range range) {
  std::vector<Unit> words;
  editor.list().forEach(uint32_t(range.first), uint32_t(range.last) + 1,
                        [&](const Unit& unit, uint32_t, uint64_t) { words.push_back(unit); });
  return words;
}

/// Whether these are the same words of the same sound. Their levels and speaker may have changed.
bool areSame(const std::vector<Unit>& some, const std::vector<Unit>& others) {
  const auto essence = [](const Unit& unit) {
    return std::tuple(unit.id, unit.source, unit.start, unit.frames, unit.text, unit.group);
  };
  return std::ranges::equal(some, others, {}, essence, essence);
}

/// Where words are by now. Throws when they have changed.
Editor::Range findAgain(const Editor& editor, const std::vector<Unit>& words) {
  const auto first = editor.list().indexOf(words.front().id);
  if (first && *first + words.size() <= editor.list().size()) {
    const Editor::Range range = {*first, *first + words.size() - 1};
    if (areSame(words, wordsIn(editor, range))) return range;
  }
  throw EngineError(kStaleRevisionText);
}

/// `compound`: the one in which it was asked for.
uint64_t stage(Project& project, const SpeechPlan& plan, std::vector<Takes::Take> takes, const QString& text,
               uint32_t compound) {
  return project.edit([&](Editor& editor) {
    for (const Takes::Take& take : takes) editor.separateNoiseAsIn(plan.like, take.units.front().source);
    Editor::Draft draft = plan.draft;
    if (!takes.empty()) draft.inserted.push_back({plan.place, takes.front().units});
    const uint64_t group =
        editor.propose(QStringLiteral("replace_with_voice"), {&draft, 1}, StepKind::Inpaint, compound)
            .front();
    if (!takes.empty()) project.takes().add(group, {std::move(takes), plan.replacedWords, text});
    return group;
  });
}

/// `resultOf(group)` makes the answer, once the group is there. What was spoken ahead is staged at once.
template <class Result, class ResultOf>
void replaceWithSpeech(const std::shared_ptr<Project>& project, Editor::Range range, const QString& text,
                       const std::optional<QString>& context, const Reply<Result>& reply, ResultOf resultOf) {
  inTurn(project, reply, [=, job = project->startJob(Project::Work::Synthesis)] {
    job->throwIfCancelled(kSpeechCancelled);
    const Editor& editor = project->editor();
    checkContext(editor, context);
    const auto plan = planSpeech(editor, range, text);
    if (!plan) return reply(resultOf(std::nullopt));
    const uint32_t compound = editor.compound();
    if (plan->request.text.isEmpty()) return reply(resultOf(stage(*project, *plan, {}, text, compound)));

    const std::vector<Unit> words = wordsIn(editor, range);
    const uint32_t composition = editor.state().active;
    const auto stageSpeech = [=](const NewTakes& takes) {
      const Editor& now = project->editor();
      if (now.state().active != composition) throw EngineError(kStaleRevisionText);
      // The edit around it may have moved.
      const SpeechPlan present = planSpeech(now, findAgain(now, words), text).value();
      return resultOf(stage(*project, present, take(takes, now, present.like), text, compound));
    };
    const auto ahead = std::exchange(project->takes().ahead(), std::nullopt);
    if (ahead && ahead->text == text && areSame(ahead->words, words)) return reply(stageSpeech(ahead->takes));
    speakBeside(project, reply, job, *plan, kFirstTakes, stageSpeech);
  });
}

/// Has the back end learn the voice of whoever speaks there.
void learnVoice(const std::shared_ptr<Project>& project, quint64 index, const Reply<bool>& reply) {
  const Editor& editor = project->editor();
  const uint16_t speaker = editor.list()[editor.list().checked(index)].speaker;
  const SpeechRequest request = {.recording = project->place().recordingId.value_or(QString()),
                                 .speaker = editor.state().material->speaker(speaker).value_or(QString())};
  inPool(reply, [=] {
    project->speechBackend().speak(request, Job());
    reply(false);
  });
}

/// Answers whether there was anything to speak. Without a text its voice is made ready.
void speakAhead(const std::shared_ptr<Project>& project, quint64 first, quint64 last, const QString& text,
                const Reply<bool>& reply) {
  if (text.isEmpty()) return inTurn(project, reply, [=] { learnVoice(project, first, reply); });
  inTurn(project, reply, [=, job = project->startJob(Project::Work::Synthesis)] {
    job->throwIfCancelled(kSpeechCancelled);
    const auto plan = planSpeech(project->editor(), {first, last}, text);
    if (!plan || plan->request.text.isEmpty()) return reply(false);
    const std::vector<Unit> words = wordsIn(project->editor(), {first, last});
    speakBeside(project, reply, job, *plan, kFirstTakes, [=](const NewTakes& takes) {
      project->takes().ahead() = SpokenAhead{.words = words, .text = text, .takes = takes};
      return true;
    });
  });
}

int nextTakeOf(Project& project, quint64 group) {
  const Takes::Group& known = project.takes().of(group, project.editor());
  int number = 0;
  while (std::ranges::count(known.takes, number, &Takes::Take::number) > 0) ++number;
  if (number >= SpeechRequest::mostTakes) throw EngineError("There are no more takes");
  return number;
}

TtsPreviewStateDto addTake(Project& project, quint64 group, const NewTakes& takes) {
  const Editor& editor = project.editor();
  const auto place = spokenBy(group, editor.list(), *editor.state().material);
  if (!place) throw EngineError(kStaleRevisionText);
  const Unit like = planAnotherTake(editor, group).like;
  const Takes::Take added = take(takes, editor, like).front();
  project.takes().of(group, editor).takes.push_back(added);
  project.edit([&](Editor& changed) {
    changed.separateNoiseAsIn(like, added.units.front().source);
    changed.replaceProposed({place->first, place->end - 1}, added.units, StepKind::Inpaint);
  });
  return stateOf(project, group);
}

/// `finish(takes)` makes the answer.
template <class Result, class Finish>
void speakAnotherTake(const std::shared_ptr<Project>& project, quint64 group, const Reply<Result>& reply,
                      Finish finish) {
  inTurn(project, reply, [=, job = project->startJob(Project::Work::Synthesis)] {
    const int number = nextTakeOf(*project, group);
    speakBeside(project, reply, job, planAnotherTake(project->editor(), group), {number}, finish);
  });
}

void speakTakeAhead(const std::shared_ptr<Project>& project, quint64 group, const Reply<bool>& reply) {
  speakAnotherTake(project, group, reply, [=](const NewTakes& takes) {
    project->takes().ahead() = SpokenAhead{.group = group, .takes = takes};
    return true;
  });
}

void speakAgain(const std::shared_ptr<Project>& project, quint64 group,
                const Reply<TtsPreviewStateDto>& reply) {
  inTurn(project, reply, [=] {
    const auto ahead = std::exchange(project->takes().ahead(), std::nullopt);
    if (ahead && ahead->group == group && ahead->takes.front().number == nextTakeOf(*project, group))
      return reply(addTake(*project, group, ahead->takes));
    speakAnotherTake(project, group, reply,
                     [=](const NewTakes& takes) { return addTake(*project, group, takes); });
  });
}

void fillInCorrections(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<setTtsConfig>(Lane::Immediate,
                          [](Project& project, const QString& address, const std::optional<QString>& token,
                             const TokenProvider& provider,
                             std::optional<bool>) { project.speechBackend().set(address, token, provider); });
  engine.on<requestInpaintCancel>(Lane::Immediate,
                                  [](Project& project) { project.job(Project::Work::Synthesis)->cancel(); });
  engine.on<replaceSentences>(Lane::Immediate,
                              [](const std::shared_ptr<Project>& project, quint64 first, quint64 last,
                                 const QString& text, Reply<std::optional<quint64>> reply) {
                                replaceWithSpeech(project, {first, last}, text, std::nullopt, reply,
                                                  [](std::optional<quint64> group) { return group; });
                              });
  engine.on<replaceSentencesGuarded>(
      Lane::Immediate,
      [](const std::shared_ptr<Project>& project, quint64 first, quint64 last, const QString& text,
         const std::optional<QString>& context, Reply<GuardedEdit> reply) {
        replaceWithSpeech(project, {first, last}, text, context, reply, [=](std::optional<quint64> group) {
          return GuardedEdit{group, QString::fromUtf8(toJsonText(executionContext(project->editor())))};
        });
      });
  engine.on<regenerateInpaintingPreviews>(Lane::Immediate, &speakAgain);
  engine.on<speakSentences>(Lane::Immediate, &speakAhead);
  engine.on<speakInpaintingPreview>(Lane::Immediate, &speakTakeAhead);
}
ENGINE_OPERATIONS(fillInCorrections)

PreviewRange listenTo(Project& project, quint64 group, quint32 index) {
  const std::vector<Unit> units = project.takes().take(group, index, project.editor()).units;
  project.beginListening({group, units});
  try {
    const EditList list = snapshotOf(project)->list;
    const uint32_t first =
        spokenBy(group, project.editor().list(), *project.editor().state().material)->first;
    const double start = std::max(0.0, double(list.frameOf(first)) - kAroundTake);
    const double end =
        std::min(double(list.frames()), double(list.frameOf(first + uint32_t(units.size()))) + kAroundTake);
    project.renderFrom(start);
    project.player().playFrom(start);
    return {start / kWorkingRate, end / kWorkingRate};
  } catch (...) {
    project.endListening();
    throw;
  }
}

void fillInTakes(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getAllInpaintingPreviews>(Lane::Ordered, [](Project& project) {
    WireList<TtsPreviewStateDto> states;
    const Editor& editor = project.editor();
    for (const Editor::PendingGroup& group : editor.pendingGroups())
      if (spokenBy(group.id, editor.list(), *editor.state().material))
        states.append(stateOf(project, group.id));
    return states;
  });
  engine.on<selectInpaintingPreview>(Lane::Ordered, [](Project& project, quint64 group, quint32 index) {
    const std::vector<Unit> units = project.takes().take(group, index, project.editor()).units;
    if (index != project.takes().chosen(group, project.editor())) {
      project.edit([&](Editor& editor) {
        const auto place = spokenBy(group, editor.list(), *editor.state().material).value();
        editor.replaceProposed({place.first, place.end - 1}, units, StepKind::Inpaint);
      });
    }
    return stateOf(project, group);
  });
  engine.on<playInpaintingPreviewVariant>(Lane::Ordered, &listenTo);
  engine.on<endInpaintingPreviewSession>(Lane::Ordered, [](Project& project, quint64 group) {
    project.endListening();
    return stateOf(project, group);
  });
}
ENGINE_OPERATIONS(fillInTakes)

}  // namespace

}  // namespace engine
