#pragma once

#include "app/services/preferences/picker_directory_store.h"
#include "app/state/home/home_selection.h"
#include "app/state/recording/import_drop_outcome.h"

/// Brings files into the library, from a drop on Home or from the file picker. Every refusal and failure is
/// told in one notice.
class HomeImports : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the account's state holders")
  /// False while an import is starting.
  Q_PROPERTY(bool available READ isAvailable NOTIFY changed)

 public:
  HomeImports(HomeSelection::Holders holders, Preferences& preferences,
              std::shared_ptr<MultitrackCubit> multitrack);

  bool isAvailable() const;
  /// Whether files that were dropped now would be looked at.
  bool acceptsDrops() const;
  Q_INVOKABLE void chooseFiles() { launch(choose(), "Import"); }
  Q_INVOKABLE void dropFiles(const QList<QUrl>& files);
  /// Imports the file of a recording whose import failed once more, or another that the user chooses; also
  /// when the first is gone, or isn't known any more. The new recording takes its place and its folder.
  Q_INVOKABLE void retry(const Recording& failed) { launch(importInPlaceOf(failed, true), "Import"); }
  Q_INVOKABLE void chooseAnother(const Recording& failed) {
    launch(importInPlaceOf(failed, false), "Import");
  }
  Task<> importInPlaceOf(Recording failed, bool sameFile);

 Q_SIGNALS:
  void changed();

 private:
  bool isBusy() const;
  Task<> choose();
  /// Nothing when the user leaves the picker, another one is open, or the account closes meanwhile.
  Task<QStringList> ask(bool several);
  Task<> import(ImportDropOutcome chosen, QString source);
  Task<> startImport(QString path, QString source);
  Task<> startMultitrackImport(QStringList paths);
  void showImported(const QString& folderId);

  HomeSelection::Holders holders_;
  PickerDirectoryStore pickerFolders_;
  std::shared_ptr<MultitrackCubit> multitrack_;
  bool isAsking_ = false;
};
