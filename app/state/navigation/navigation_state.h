#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>
#include <optional>

struct Recording;

/// The sections of the home screen. Their names are also the screens that usage analytics speaks of.
namespace NavigationSections {
Q_NAMESPACE
QML_NAMED_ELEMENT(NavigationSection)
enum class Value { Podcasts, Multitrack, Folder, Contacts, RecentlyDeleted, Profile };
Q_ENUM_NS(Value)
}  // namespace NavigationSections
using NavigationSection = NavigationSections::Value;

/// For example "recentlyDeleted".
QString navigationSectionName(NavigationSection section);

struct NavigationState {
  NavigationSection section = NavigationSection::Podcasts;
  /// Only in the section Folder.
  std::optional<QString> folderId = {};
  /// Only in the section Profile: the page that is shown.
  std::optional<QString> profileItem = {};

  /// The middle column is a list of recordings.
  bool listsRecordings() const { return selectsRecordings() || section == NavigationSection::Multitrack; }
  /// One of them is selected by itself, and shown. Beside their tracks none is.
  bool selectsRecordings() const {
    return section == NavigationSection::Podcasts || section == NavigationSection::Folder;
  }
  /// Whether it may be this one.
  bool selects(const Recording& recording) const;

  bool operator==(const NavigationState&) const = default;
};
