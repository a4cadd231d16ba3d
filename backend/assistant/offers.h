// What a question offers, and what its answer comes to.
#pragma once

#include "backend/assistant/places.h"

/// A way out of a question, as it is shown
struct Offer {
  QString label;
  QString request;
  std::optional<Plan> plan = {};  ///< in place of the request
  QList<Place> places = {};       ///< where its first place is
};

/// Passages are looked up before they are offered, so that nobody is asked for them again: each is shown by
/// its first words and its length.
Task<QList<Offer>> offersOf(Question question, QString request, KnownRecording recording, Places& places);

/// A passage as it is shown where it is long
QString firstWords(const QString& text);

/// The request with its answer. "That'd be Tomasz, our intern" names Tomasz.
QString completed(const Question& question, const QString& answer, const KnownRecording& recording);

/// "Levain is French" needn't be what a text shall say instead: a long answer gets a button, beside what it
/// may ask for by itself.
std::optional<Question> doubtOf(const QString& answer, const QString& request,
                                const KnownRecording& recording);
