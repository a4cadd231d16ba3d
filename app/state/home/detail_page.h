#pragma once

#include "app/state/navigation/detail_pane_cubit.h"
#include "app/state/navigation/navigation_state.h"
#include "app/state/recording/recording_state.h"

namespace DetailPageKinds {
Q_NAMESPACE
QML_NAMED_ELEMENT(DetailPageKind)
/// ImportDropZone: the section takes recordings, and the library has been read and holds none for it.
/// From Account on they are pages of the settings.
enum class Value {
  Empty,
  ImportDropZone,
  Recording,
  Contact,
  Multitrack,
  Account,
  Appearance,
  Audio,
  LocalStorage,
  PlanStorage,
  Language,
  Privacy
};
Q_ENUM_NS(Value)
}  // namespace DetailPageKinds
using DetailPageKind = DetailPageKinds::Value;

/// What Home's right pane shows.
struct DetailPage {
  Q_GADGET
  QML_VALUE_TYPE(detailPage)
  Q_PROPERTY(DetailPageKinds::Value kind MEMBER kind)
  Q_PROPERTY(Recording recording MEMBER recording)
  Q_PROPERTY(Contact contact MEMBER contact)
  Q_PROPERTY(bool canGoBack MEMBER canGoBack)
  Q_PROPERTY(QString key MEMBER key)

 public:
  DetailPageKind kind = DetailPageKind::Empty;
  Recording recording;                    ///< As it was when it was chosen: the page follows it by its id.
  Contact contact;                        ///< Of a person's page, as it was when it was chosen.
  bool canGoBack = false;                 ///< The page lies on top of another.
  QString key = QStringLiteral("empty");  ///< Equal keys are the same page.

  static DetailPage of(const NavigationState& navigation, const DetailPaneStack& pushed,
                       const RecordingState& recordings, const std::optional<Contact>& selectedContact);
  /// The record's own changes are the page's matter.
  bool operator==(const DetailPage& other) const { return kind == other.kind && key == other.key; }
};
