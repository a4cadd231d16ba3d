#pragma once

#include <deque>
#include <set>

#include "app/repositories/analytics_repository.h"
#include "app/repositories/user_settings_repository.h"
#include "app/services/lifecycle/app_lifecycle.h"
#include "core/state/preferences.h"
#include "core/values/json.h"
#include "core/waiting/clock.h"

/// Records how the program is used, as events in the signed-in account's database. Never disturbs the
/// program: a failure is logged, and its event is lost.
///
/// Events wait in memory (the newest 200) until an account's database is attached and its owner's consent is
/// known. What was raised while one account was attached is never written into another's.
class AnalyticsService {
 public:
  struct Event {
    QString name;
    Json params;
    QString at;
  };

  AnalyticsService(Preferences& preferences, Clock& clock = SystemClock::instance());
  static AnalyticsService& instance();

  /// Begins the usage session. Events before it are dropped.
  void start(AppLifecycle* lifecycle = &AppLifecycle::instance());
  void record(const QString& name, const Json& params = Json::object());

  /// Connects the account's database. `syncedSinceOpen` tells when it has completed a sync since it was
  /// opened: only then does a missing setting mean consent.
  Task<> attach(std::shared_ptr<Database> database, std::shared_ptr<Observable<bool>> syncedSinceOpen);
  void detach();

  bool isEnabled() const { return enabled_; }
  void setEnabled(bool enabled);
  static bool enabledFromSetting(const std::optional<QString>& setting) {
    return !setting || *setting == QLatin1String("true");
  }
  /// The last 20 events, oldest first: for reports of a problem.
  const std::deque<Event>& recentEvents() const { return recent_; }

  /// Completes when the end of the session is written. Throws when start() never ran.
  Task<> sessionEnd();
  /// Counts an edit by the user, not by the assistant.
  void editMade(const QString& feature);
  void inpaintingTriggered(const QString& trigger);
  void musicSeparationTriggered();
  void assistantMessageSent(bool hasSelection);
  void negativeFeedback(const QString& source);
  void rageClick(int clicks, const QString& screen);
  void login(const QString& method);
  void fileImported(const QString& format, const QString& source);
  void exportFailed(const QString& errorType, const QString& format);
  void exportCompleted(bool selectionOnly, const QString& format, std::optional<double> durationS = {});

 private:
  /// Where events go, and whether its owner agreed.
  struct Account {
    std::shared_ptr<Database> database;
    std::shared_ptr<Observable<bool>> syncedSinceOpen;
    bool consentRead = false;
    WatchQuery setting;
    Subscription synced;
  };

  Task<> keep(QString name, Json params);
  qint64 takeEngagedMilliseconds();
  void lifecycleChanged(bool resumed);
  static Task<> write(std::shared_ptr<Account> account, QVariantMap row);
  static Task<> readConsent(std::shared_ptr<Account> account, std::weak_ptr<AnalyticsService*> owner);

  Preferences& preferences_;
  Clock& clock_;
  bool enabled_ = true;
  std::shared_ptr<Account> account_;
  std::deque<QVariantMap> pending_;
  std::optional<QString> installId_;
  QDateTime sessionStart_;
  qint64 engaged_ = 0;
  std::optional<qint64> engagedSince_;
  Subscription lifecycle_;
  std::deque<Event> recent_;
  int edits_ = 0;
  std::set<QString> featuresUsed_;
  std::shared_ptr<AnalyticsService*> self_ = std::make_shared<AnalyticsService*>(this);
};

/// How somebody signed in, from the part of the identity subject before its first "|".
QString signInMethod(const QString& subject);
/// The number in the operating system's own description of its version.
QString operatingSystemVersion(const QString& description);
