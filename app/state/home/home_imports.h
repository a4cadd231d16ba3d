#pragma once

#include <QUrl>

#include "app/services/picker_directory_store.h"
#include "app/state/home/other_sections.h"
#include "app/state/navigation/navigation_cubit.h"
#include "app/state/recording/recording_cubit.h"

/// What was dropped on the window, or chosen.
struct ImportDropOutcome {
  enum Kind { Nothing, OnlyFolders, Unsupported, Accepted, Multiple };
  Kind kind = Nothing;
  QStringList paths = {};  ///< Accepted: one. Multiple: all.

  static ImportDropOutcome of(const QStringList& paths);
};

/// Brings files into the library, from a drop on Home or from the file picker. Every refusal and failure is
/// told in one notice.
class HomeImports : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the account's state holders")
  /// False while an import is starting.
  Q_PROPERTY(bool available READ isAvailable NOTIFY changed)
  /// Whether the shown section takes files now.
  Q_PROPERTY(bool acceptsDrops READ acceptsDrops NOTIFY changed)

 public:
  HomeImports(std::shared_ptr<NavigationCubit> navigation, std::shared_ptr<RecordingCubit> recordings,
              Preferences& preferences, OtherSections others = {});

  bool isAvailable() const;
  bool acceptsDrops() const;
  Q_INVOKABLE void chooseFiles() { launch(choose(), "Import"); }
  Q_INVOKABLE void dropFiles(const QList<QUrl>& files);
  /// Lets the user choose another file for a recording whose import failed. The new one takes its place and
  /// its folder.
  Q_INVOKABLE void retry(const Recording& failed) { launch(chooseInPlaceOf(failed), "Import"); }

  Task<> choose();
  Task<> chooseInPlaceOf(Recording failed);

 Q_SIGNALS:
  void changed();

 private:
  bool isBusyElsewhere() const;
  Task<QStringList> ask(bool several);
  Task<> import(ImportDropOutcome chosen, QString source);
  Task<> importOne(QString path, QString source);

  std::shared_ptr<NavigationCubit> navigation_;
  std::shared_ptr<RecordingCubit> recordings_;
  PickerDirectoryStore folders_;
  OtherSections others_;
};
