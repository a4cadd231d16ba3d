#pragma once

#include <QQmlParserStatus>

#include "app/models/contact_appearance.h"
#include "app/state/people/contact_cubit.h"

/// The cards that stand side by side: one, or two.
struct AppearanceRow {
  Q_GADGET
  QML_VALUE_TYPE(appearanceRow)
  Q_PROPERTY(ContactAppearance first MEMBER first)
  Q_PROPERTY(ContactAppearance second MEMBER second)
  Q_PROPERTY(bool isPair MEMBER isPair)

 public:
  ContactAppearance first, second;
  bool isPair = false;

  QString key() const { return first.recording.id; }
  bool operator==(const AppearanceRow&) const = default;
};

/// The recordings in which a person speaks, in rows. It follows every change.
class AppearanceRows : public KeyedListModel<AppearanceRow>, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(ContactCubit* contacts MEMBER contacts_ REQUIRED)
  /// It stays as it was at the beginning.
  Q_PROPERTY(QString contactId MEMBER contactId_ REQUIRED)
  /// 1 or 2.
  Q_PROPERTY(int columns MEMBER columns_ WRITE setColumns)
  Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)
  Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY changed)

 public:
  void classBegin() override {}
  void componentComplete() override;
  void setColumns(int columns);

  bool isLoading() const { return !appearances_; }
  bool isEmpty() const { return appearances_ && appearances_->isEmpty(); }

 Q_SIGNALS:
  void changed();

 private:
  void show();

  ContactCubit* contacts_ = nullptr;
  QString contactId_;
  int columns_ = 1;
  std::optional<QList<ContactAppearance>> appearances_;
  WatchQuery watch_;
};
