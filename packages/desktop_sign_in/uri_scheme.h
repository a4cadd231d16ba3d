#pragma once

#include <QString>

/// How the desktop shows the program that opens the links.
struct UriSchemeOptions {
  /// The scheme, which is also the program's reverse-domain identifier.
  QString scheme;
  QString displayName;
  QString description;
  /// For example "AudioVideo;Audio".
  QString categories;
  /// The file of its picture, a PNG.
  QString icon = {};
  /// What starts the program, when that isn't the program itself.
  QString starter = {};
};

/// Lets the current user's browser open links of this scheme with this program. Made anew at every start, so
/// that it follows the program when it moves. False when the system refused.
bool registerUriScheme(const UriSchemeOptions& options);
