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

QString firstWords(const QString& text) {
  constexpr qsizetype kMost = 6;
  const QStringList words = text.split(u' ');
  return inQuotes(words.first(std::min(kMost, words.size())).join(u' ') +
                  (words.size() > kMost ? QStringLiteral(" …") : QString()));
}

Task<QList<Offer>> offersOf(Question question, QString request, KnownRecording recording, Places& places) {
  constexpr qsizetype kMost = 3;
  QList<Offer> offers, cuts;
  const QString said = plainly(request);
  const bool isOfAll = said.contains(u" both times ") || said.contains(u" every time ");
  std::optional<Offer> removal;
  const auto offerCuts = [&](const Offer& offer, const Target& part, const QList<Place>& found) {
    const bool isOne = part.kind == Target::Kind::Several || part.isEvery;
    for (qsizetype i = 0; i < found.size(); i += isOne ? found.size() : 1) {
      Offer cut = offer;
      cut.places = isOne ? found : found.mid(i, 1);
      cut.plan->steps[0].places[0].target = part;
      if (cut.plan->about.part) cut.plan->about.part = part;
      double length = 0;
      for (const Place& place : std::as_const(cut.places)) length += place.endMs - place.startMs;
      cut.label =
          QStringLiteral("Delete %1 (%2 s)")
              .arg(firstWords(cut.places[0].text), QString::number(std::max(1L, std::lround(length / 1000))));
      if (std::ranges::find(cuts, cut.label, &Offer::label) == cuts.end()) offers << cut;
      cuts << cut;
    }
  };
  for (const Question::Option& option : std::as_const(question.options)) {
    const Understanding understanding = understandAs(option, recording);
    const auto* const known = std::get_if<Plan>(&understanding);
    const Offer offer = {option.label, option.request, known ? std::optional(*known) : std::nullopt};
    const Step step = known && known->steps.size() == 1 ? known->steps[0] : Step();
    Target part = step.places.value(0).target;
    if (step.deletes() && !step.places.isEmpty() && offers.isEmpty() && cuts.isEmpty()) removal = offer;
    if (part.text.isEmpty() || !(step.is("delete_sentences") || (step.is("delete_between") && isOfAll))) {
      offers << offer;
      continue;
    }
    part.isEvery |= isOfAll;
    if (step.is("delete_sentences") && !question.text.isEmpty()) part.text = question.text;
    const Target told = step.is("delete_sentences") ? asTold(part, request, recording.speakers) : part;
    QList<Place> found = co_await places.passages(told);
    if (!found.isEmpty()) part = told;
    if (found.isEmpty()) found = co_await places.passages(part);
    if (found.size() > kMost && !part.isEvery)
      offers << offer;
    else
      offerCuts(offer, part, found);
  }
  if (cuts.isEmpty() && removal && question.text.isEmpty()) {  // "Lose the Mexico bit"
    const QList<Place> meant = co_await places.about(request, {});
    const QList<Offer> others = std::exchange(offers, {});
    if (meant.size() <= kMost)
      offerCuts(*removal, {.kind = Target::Kind::Sentences, .text = request, .isTopic = true}, meant);
    offers << others;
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
