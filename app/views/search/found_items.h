#pragma once

#include "app/state/holders/account_holders.h"
#include "ui_kit/data/keyed_list_model.h"

namespace FoundKinds {
Q_NAMESPACE
QML_NAMED_ELEMENT(FoundKind)
/// In the order in which the search offers them.
enum class Value { Recording, Contact, Folder };
Q_ENUM_NS(Value)
}  // namespace FoundKinds
using FoundKind = FoundKinds::Value;

/// One hit of the search, or one of the recordings that it offers before anything is typed.
struct FoundItem {
  Q_GADGET
  QML_VALUE_TYPE(foundItem)
  Q_PROPERTY(FoundKinds::Value kind MEMBER kind)
  Q_PROPERTY(QString id READ id)
  Q_PROPERTY(QString title READ title)
  Q_PROPERTY(QString date READ date)
  /// Where a recording was found, if not in its title.
  Q_PROPERTY(QString snippet MEMBER snippet)
  Q_PROPERTY(Contact contact MEMBER contact)

 public:
  FoundKind kind = FoundKind::Recording;
  Recording recording = {};
  QString snippet = {};
  Contact contact = {};
  Folder folder = {};

  QString id() const;
  QString title() const;
  QString date() const { return kind == FoundKind::Recording ? recording.shortDate() : QString(); }

  QString key() const { return id(); }
  bool operator==(const FoundItem&) const = default;
};

/// What the search palette lists: the newest recordings, or the hits of one kind.
class FoundItems : public KeyedListModel<FoundItem>, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(AccountHolders* account MEMBER account_ REQUIRED)
  Q_PROPERTY(int count READ count NOTIFY changed)
  Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)
  /// Something is searched for.
  Q_PROPERTY(bool hasQuery READ hasQuery NOTIFY changed)
  /// The kinds with hits, by name; empty without a query.
  Q_PROPERTY(QStringList kinds READ kindNames NOTIFY changed)
  /// The place in `kinds` of the one that is listed. -1 when there is none.
  Q_PROPERTY(int kind READ kind NOTIFY changed)

 public:
  void classBegin() override {}
  /// Begins with an empty query.
  void componentComplete() override;

  int count() const { return rowCount(); }
  bool isLoading() const;
  bool hasQuery() const;
  QStringList kindNames() const;
  int kind() const;

  /// It stays chosen for as long as it has hits.
  Q_INVOKABLE void choose(int kind);
  /// To the kind before or behind, if there is one.
  Q_INVOKABLE void step(int by);
  /// Shows the item in Home, once every page above that could be left; `opened` tells so.
  Q_INVOKABLE void open(int row);

 Q_SIGNALS:
  void changed();
  void opened();

 private:
  void update();
  std::vector<FoundItem> hitsOf(FoundKind kind) const;
  Task<> openNow(FoundItem item);

  AccountHolders* account_ = nullptr;
  std::vector<FoundKind> kinds_;
  std::optional<FoundKind> chosen_;
  bool isOpening_ = false;
};
