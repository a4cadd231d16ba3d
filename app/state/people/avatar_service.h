#pragma once

#include <QByteArray>
#include <QString>
#include <optional>

#include "core/waiting/task.h"

/// Contacts' pictures on this computer: squares of 512 pixels, one JPEG file each.
class AvatarService {
 public:
  /// Makes a contact's picture of the middle of an image file: upright, on white. Throws std::runtime_error,
  /// with a text for the user, when the file is damaged or too large.
  static Task<QByteArray> processAvatar(QString picture);
  /// Puts a processed picture in its place and returns its new id.
  static Task<QString> store(QByteArray processed);
  /// Where the picture lies. Empty as long as it isn't here, and for an id that is no file name: it may come
  /// from another device.
  static QString getLocalAvatarPath(const std::optional<QString>& fileId);
};
