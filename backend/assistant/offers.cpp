#include "backend/assistant/offers.h"

#include <cmath>
#include <numeric>

#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words.h"
#include "backend/assistant/sentence_search.h"
#include "core/values/in_quotes.h"

namespace {

/// A text to look for whole words in, with a space at both ends
QString plainly(const QString& text) {
  return u' ' + spokenWords(text).join(u' ').remove(QStringLiteral("'s")) + u' ';
}

QString firstWords(const QString& text) {
  constexpr qsizetype kMost = 6;
  const QStringList words = text.split(u' ');
  return inQuotes(words.first(std::min(kMost, words.size())).join(u' ') +
                  (words.size() > kMost ? QStringLiteral(" …") : QString()));
}

/// The part that a request tells of, with who says it and whether he asks or answers: "Bob's answer about the
/// flour", "the question about money and also the answer of Bob"
Target asTold(Target part, const QString& request, const QStringList& speakers) {
  const auto says = [told = plainly(request)](const QString& words) { return told.contains(plainly(words)); };
  QString text = plainly(part.text), who;
  for (const QString& speaker : speakers) {
    if (!says(speaker)) continue;
    who = speaker;
    text.replace(plainly(speaker), QStringLiteral(" "));
  }
  if (text.trimmed().isEmpty()) return part;  // "The sentence about Bob"
  part.speaker = who;
  part.text = text.trimmed();
  const bool isAnswer = says(QStringLiteral("answer"));
  part.isQuestion = says(QStringLiteral("question"));
  if (!part.isQuestion) {
    if (isAnswer) part.kind = Target::Kind::Turns;
    return part;
  }
  Target answer = {.kind = Target::Kind::Turns,
                   .speaker = isAnswer ? std::exchange(part.speaker, {}) : QString()};
  answer.near = {part};
  answer.beside = 1;
  return isAnswer ? Target{.kind = Target::Kind::Several, .ends = {part, answer}} : part;
}

}  // namespace

Task<QList<Offer>> offersOf(Question question, QString request, QStringList waiting, KnownRecording recording,
                            Places& places) {
  constexpr qsizetype kMost = 3;
  QList<Offer> offers;
  QList<qsizetype> all(waiting.size());
  std::iota(all.begin(), all.end(), 0);
  const QString said = plainly(request);
  const bool isWantedBack = said.contains(u" back ") || said.contains(u" restore "),
             isOfAll = said.contains(u" both times ") || said.contains(u" every time ");
  if (const auto meant = sentencesAbout(request, false, waiting, all).places;
      isWantedBack && meant.size() == 1)
    offers << Offer{.label = QStringLiteral("Bring back ") + firstWords(waiting[meant[0]]),
                    .plan = Plan{{{.tool = "reject_pending", .arguments = {{"about", request}}}}}};
  else if (isWantedBack && !waiting.isEmpty() && said.contains(u" everything "))
    offers << Offer{.label = QStringLiteral("Bring back all that isn't applied yet"),
                    .plan = Plan{{{.tool = "reject_pending"}}}};
  QStringList shown;
  for (const Question::Option& option : std::as_const(question.options)) {
    const Understanding understanding = understand(option.request, recording);
    const auto* const known = std::get_if<Plan>(&understanding);
    const Step step = known && known->steps.size() == 1 ? known->steps[0] : Step();
    Target part = step.places.value(0).target;
    QList<Place> found;
    if (step.is("delete_sentences") && !part.text.isEmpty()) {
      if (!question.text.isEmpty()) part.text = question.text;
      const Target told = asTold(part, request, recording.speakers);
      found = co_await places.passages(told);
      if (!found.isEmpty()) part = told;
      if (found.isEmpty()) found = co_await places.passages(part);
    }
    if (step.is("delete_between") && part.kind == Target::Kind::Words && isOfAll) {
      part.isEvery = true;
      found = co_await places.passages(part);
    }
    if (found.isEmpty() || (found.size() > kMost && !part.isEvery)) {
      offers << Offer{option.label, option.request};
      continue;
    }
    Plan plan = *known;
    plan.steps[0].places[0].target = part;
    if (plan.about.part) plan.about.part = part;
    const bool isOne = part.kind == Target::Kind::Several || part.isEvery;
    for (qsizetype i = 0; i < found.size(); i += isOne ? found.size() : 1) {
      const QList<Place> these = isOne ? found : found.mid(i, 1);
      double length = 0;
      for (const Place& place : these) length += place.endMs - place.startMs;
      const QString label =
          QStringLiteral("Delete %1 (%2 s)")
              .arg(firstWords(these[0].text), QString::number(std::max(1L, std::lround(length / 1000))));
      if (!shown.contains(label)) offers << Offer{label, option.request, plan, these};
      shown << label;
    }
  }
  co_return offers;
}

QString completed(const Question& question, const QString& answer, const KnownRecording& recording) {
  constexpr int kLongest = 3;
  const bool isName = !question.completion.startsWith(u"Replace");  // Such a text may be anything.
  const bool isPlain = !answer.contains(u' ') || isWrittenAsTitle(answer);
  QString name = answer;
  if (isName && !isPlain) {
    const QString request = question.completion.section(u'"', 0, 0).trimmed().section(u' ', 0, -2);
    const Understanding told = understand(request + QStringLiteral(": ") + answer, recording);
    const Plan* const plan = std::get_if<Plan>(&told);
    const Json named = plan && plan->steps.size() == 1 ? plan->steps[0].arguments : Json::object();
    for (const char* const key : {"name", "new_speaker"})
      if (named.contains(key)) name = textOf(named, key);
    if (name == answer && wordsOf(answer).size() > kLongest) name.clear();  // It is asked again.
  }
  return QString(question.completion).replace(kBlank, name);
}

std::optional<Question> doubtOf(const QString& answer, const QString& request,
                                const KnownRecording& recording) {
  constexpr qsizetype kShort = 3;
  if (wordsOf(answer).size() <= kShort || isWrittenAsTitle(answer) || answer.contains(u'"'))
    return std::nullopt;
  const Understanding other = understand(answer, recording);
  const auto* const asked = std::get_if<Question>(&other);
  Question doubt = asked && !asked->options.isEmpty()
                       ? *asked
                       : Question{.options = {{QStringLiteral("None of these"), {}}}};
  doubt.prompt = QStringLiteral("Is this what you mean?");
  doubt.options.prepend({request, request});
  return doubt;
}
