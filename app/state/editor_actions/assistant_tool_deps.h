#pragma once

#include <QMap>
#include <QStringList>
#include <optional>

#include "bridge/records/waveform_export_records.h"
#include "core/waiting/task.h"

class AudioSettingsCubit;

/// What became of giving speakers a name.
struct SpeakerRelink {
  std::optional<QString> contactName = {};  ///< Whom they are linked to now.
  QString error = {};                       ///< Why not.
};

/// What actions need of the assistant, which implements it.
class AssistantToolDeps {
 public:
  virtual ~AssistantToolDeps() = default;

  virtual AudioSettingsCubit& audioSettings() = 0;
  /// What the user has selected in the editor.
  virtual std::optional<ExportRange> selection() const = 0;

  /// False: there are no contacts to link speakers to.
  virtual bool hasContacts() const = 0;
  /// None when nobody is signed in.
  virtual Task<std::optional<QString>> currentUserId() = 0;
  /// By speaker id, with a name for each.
  virtual Task<QMap<QString, QString>> speakerDisplayNames(QStringList speakerIds) = 0;
  /// Only of speakers that are linked to a contact.
  virtual Task<QMap<QString, QString>> linkedSpeakerDisplayNames(QStringList speakerIds) = 0;
  /// To the contact of this name, which is made if there is none.
  virtual Task<SpeakerRelink> relinkSpeakers(QStringList speakerIds, QString name) = 0;
  /// Gives how many links there were.
  virtual Task<int> unlinkSpeakers(QStringList speakerIds) = 0;
};
