#pragma once

#include <QString>
#include <optional>

/// Stored by name: "audio", "units", "project", "transcript", "avatar", "workingCopy".
enum class PodcastAssetKind { Audio, Units, Project, Transcript, Avatar, WorkingCopy };

QString nameOf(PodcastAssetKind kind);
/// Throws std::invalid_argument for a name that no kind has.
PodcastAssetKind podcastAssetKindFromName(const QString& name);

/// One file that travels between this computer and the cloud: a recording's audio, units, project or
/// transcript, or a contact's picture.
struct PodcastAsset {
  QString id;
  QString ownerId;
  std::optional<QString> recordingId;  ///< None for a contact's picture.
  PodcastAssetKind kind = PodcastAssetKind::Audio;
  QString extension;  ///< Without the dot.

  /// Where the file lies below the account's storage root. Throws std::invalid_argument when id or extension
  /// could lead anywhere else: both may come from another device.
  QString filename() const;
  bool hasSafeName() const;
  /// What the attachment queue keeps with the file: {"owner","recording","kind","ext"}.
  QString metadata() const;
  /// Throws std::invalid_argument when `metadata` isn't of that form.
  static PodcastAsset fromMetadata(const QString& id, const QString& metadata);

  /// In lower case: `extension` unless empty, else the path's own, else "wav".
  static QString audioExtension(const QString& path, const std::optional<QString>& extension);

  bool operator==(const PodcastAsset&) const = default;
};
