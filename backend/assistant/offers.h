// What a question offers, and what its answer comes to.
#pragma once

#include "backend/assistant/places.h"

/// A way out of a question, as it is shown
struct Offer {
  QString label;
  Understanding meant;
  QList<Place> places = {};  ///< where its first place is
};

/// Passages are looked up before they are offered, so that nobody is asked for them again: each is shown by
/// its ends and its length.
Task<QList<Offer>> offersOf(Question question, QString request, KnownRecording recording, Places& places);

/// What a typed answer comes to. A long one needn't be what a text shall say instead: "Levain is French" gets
/// a button.
Understanding answered(const Question& question, const QString& answer, const KnownRecording& recording);
