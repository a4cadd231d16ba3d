#pragma once

#include "app/state/editor_actions/editor_action.h"

/// The speakers of the open recording, and what people call them.
class KnownSpeakers {
 public:
  static Task<KnownSpeakers> load(ActionContext context);

  /// In the order in which they first speak.
  const QStringList& ids() const { return ids_; }
  /// The name of the linked contact, or "Speaker 2".
  QString labelFor(const QString& speakerId) const;
  QStringList labelsOf(const QStringList& speakerIds) const;
  /// Labels to choose among: sorted, and those of one name are told apart by the beginning of their ids.
  QStringList choicesOf(const QStringList& speakerIds) const;
  /// Who is meant, by id or as `speakersMeantBy` has it.
  QStringList match(const QString& query) const;

 private:
  QStringList ids_;
  QMap<QString, QString> names_;
};
