#pragma once

#include "app/state/holders/account_holders.h"

/// Somebody on a recording's page.
struct DetailsPerson {
  Q_GADGET
  QML_VALUE_TYPE(detailsPerson)
  Q_PROPERTY(Contact contact MEMBER contact)
  Q_PROPERTY(bool isHost MEMBER isHost)
  /// In the trash, or gone for good.
  Q_PROPERTY(bool isDeleted MEMBER isDeleted)

 public:
  Contact contact;
  bool isHost = false;
  bool isDeleted = false;

  QString key() const { return contact.id; }  ///< For list models.
  bool operator==(const DetailsPerson&) const = default;
};

/// The people of a recording: who speaks in it, and behind them its other hosts, by name.
class DetailsPeople : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the recording's page")
  /// Each row a `detailsPerson`.
  Q_PROPERTY(QAbstractItemModel* rows READ rows CONSTANT)

 public:
  void follow(AccountHolders& account, const QString& recordingId);
  /// Who speaks is read out of it.
  void setTranscript(const std::optional<QString>& text);

  QAbstractItemModel* rows() { return &rows_; }

  static std::vector<DetailsPerson> roster(const QList<EmbeddingAttendee>& speakers,
                                           const QStringList& hostIds, const ContactState& contacts);

 private:
  void update();

  AccountHolders* account_ = nullptr;
  QString recordingId_;
  std::optional<QString> transcript_;
  QStringList hostIds_;
  WatchQuery hosts_;
  KeyedListModel<DetailsPerson> rows_;
};
