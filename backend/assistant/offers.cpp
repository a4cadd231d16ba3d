/*
 * Turns the options of a question into buttons, and a typed answer into something that can be
 * carried out. offersOf understands the request of each option; where that is a plan with the
 * single step "delete_sentences", passagesFor looks up what it could delete and makes a button for
 * each passage. answered puts the typed text into the blank of the request and either understands
 * it at once or asks back with two options.
 */
#include "backend/assistant/offers.h"

#include <cmath>

#include "backend/assistant/answers.h"
#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words.h"
#include "core/values/in_quotes.h"

namespace {

/// A button for each passage that a plan may delete, shown by its ends and its length
Task<QList<Offer>> passagesFor(Plan plan, bool isAnswer, Places& places) {
  Target part = plan.steps[0].places[0].target, answer = part;
  answer.isAnswer = true;
  QList<Place> found;
  // An answer is looked for first if the request speaks of one. When none is found, the target is
  // tried as it stands.
  if (isAnswer) found = co_await places.passages(answer);
  if (found.isEmpty()) found = co_await places.passages(part);
  QList<Offer> offers;
  for (const Place& place : std::as_const(found)) {
    const long seconds = std::max(1L, std::lround((place.endMs - place.startMs) / 1000));
    offers << Offer{
        QStringLiteral("Delete %1 (%2 s)").arg(inQuotes(endsOf(place.text)), QString::number(seconds)),
        plan,
        {place}};
  }
  co_return offers;
}

}  // namespace

Task<QList<Offer>> offersOf(Question question, QString request, KnownRecording recording, Places& places) {
  constexpr qsizetype kMost = 3;
  const bool isAnswer = hasAny(wordsOf(request), "answer");
  QList<Offer> offers;
  for (const Question::Option& option : std::as_const(question.options)) {
    const Offer offer = {option.label, option.request.isEmpty()
                                           ? Refusal{QStringLiteral("I changed nothing.")}
                                           : understandAs(option, recording)};
    const auto* const plan = std::get_if<Plan>(&offer.meant);
    const Step step = plan && plan->steps.size() == 1 ? plan->steps[0] : Step();
    QList<Offer> passages;
    if (step.is("delete_sentences")) passages = co_await passagesFor(*plan, isAnswer, places);
    // With more than three passages the option itself stays as the button. With none it
    // disappears, unless the question has no text either.
    const bool isShown =
        step.is("delete_sentences") && passages.size() <= kMost && passages.size() + question.text.size() > 0;
    for (const Offer& one : isShown ? passages : QList<Offer>{offer})
      if (std::ranges::count(offers, one.label, &Offer::label) == 0) offers << one;
  }
  co_return offers;
}

Understanding answered(const Question& question, const QString& answer, const KnownRecording& recording) {
  const QString request = QString(question.completion.request).replace(kBlank, withoutQuotes(answer));
  if (isClearlyText(answer)) return understandAs({{}, request, question.completion.wish}, recording);
  return Question{
      .prompt = QStringLiteral("Is this what you mean?"),
      .options = {{request, request, question.completion.wish}, {QStringLiteral("None of these"), {}}}};
}
