#pragma once

#include "backend/assistant/language/request.h"

/// A request in plainer words that mean the same: "the music box story" as "the story about “music box”".
/// `spoken`: all that is said in the recording, as far as that is known.
QString plainly(QString request, const QString& spoken);

/// The same request without what it only says to be safe, and what its plan must keep to then
struct Rephrased {
  QString request;
  bool mayDelete = true;  ///< "... but don't cut it"
  bool mayBeAll = true;   ///< "... but leave ours"
  QString speaker = {};   ///< whom a name is taken for
  QString name = {};      ///< that name, where he may be somebody else
  QString spared = {};    ///< "... but keep the address"

  bool isKeptBy(const Plan& plan) const;
};
/// What it may mean where it isn't understood as it stands
QList<Rephrased> otherwise(const QString& request, const KnownRecording& recording);
