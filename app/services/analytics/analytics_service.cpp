/*
 * Turns calls from the program into rows for the attached account's database. The event methods go
 * through record() to keep(), which builds the row and either writes it or leaves it in pending_;
 * sessionEnd() awaits keep() itself. attach() follows the consent setting and the sync state, and
 * both lead to readConsent(), which sets enabled_, lets later events be written directly and hands
 * over what waited. start() must come first, since keep() drops events while there is no install
 * id. Tasks hold the Account by shared_ptr, so a write under way can finish after detach().
 */
#include "app/services/analytics/analytics_service.h"

#include <QLocale>
#include <QRegularExpression>
#include <QSysInfo>

#include "app/services/config/app_version.h"
#include "app/services/preferences/app_preferences.h"
#include "core/reports/logger.h"
#include "core/values/new_id.h"

namespace {

constexpr size_t pendingRows = 200;
constexpr size_t rememberedEvents = 20;
const QString installIdKey = QStringLiteral("analytics_client_id");

QString withoutPoint(const QString& format) {
  return format.startsWith(QLatin1Char('.')) ? format.mid(1) : format;
}

#ifdef Q_OS_WIN
const QString operatingSystem = QStringLiteral("Windows");
QString systemDescription() { return QSysInfo::kernelVersion(); }  // With its build, as in "10.0.22631".
#else
const QString operatingSystem = QStringLiteral("Linux");
QString systemDescription() { return QSysInfo::prettyProductName(); }
#endif

// Keeps the newest: with a limit of 200, the 201st element pushes out the first.
template <class Element>
void appendAtMost(std::deque<Element>& list, Element element, size_t most) {
  list.push_back(std::move(element));
  if (list.size() > most) list.pop_front();
}

}  // namespace

// A subject without a bar is compared whole, and an unknown provider becomes "other", so the raw
// subject is never returned.
QString signInMethod(const QString& subject) {
  const QString provider = subject.section(QLatin1Char('|'), 0, 0);
  if (provider == QLatin1String("auth0")) return QStringLiteral("email");
  if (provider == QLatin1String("google-oauth2")) return QStringLiteral("google");
  if (provider == QLatin1String("apple")) return QStringLiteral("apple");
  return QStringLiteral("other");
}

// "Version 10.0.22631.1" yields that number, and "10.0 (Build 22631)" is joined to "10.0.22631". A
// text that fits neither pattern, such as a bare "10.0.22631", comes back as it is, cut to 32
// characters.
QString operatingSystemVersion(const QString& description) {
  static const QRegularExpression named(QStringLiteral("Version ([0-9.]+)"));
  static const QRegularExpression withBuild(QStringLiteral("([0-9]+\\.[0-9]+) \\(Build ([0-9]+)"));
  if (const auto match = named.match(description); match.hasMatch()) return match.captured(1);
  if (const auto match = withBuild.match(description); match.hasMatch())
    return match.captured(1) + QLatin1Char('.') + match.captured(2);
  return description.left(32);
}

AnalyticsService::AnalyticsService(Preferences& preferences, Clock& clock)
    : preferences_(preferences), clock_(clock) {}

AnalyticsService& AnalyticsService::instance() {
  static AnalyticsService service(appPreferences());
  return service;
}

void AnalyticsService::start(AppLifecycle* lifecycle) {
  sessionStart_ = clock_.now();
  engagedSince_ = clock_.elapsed();
  bool firstLaunch = false;
  try {
    installId_ = preferences_.text(installIdKey);
    if (!installId_) {
      installId_ = newId();
      // Set before the id is stored, so that first_launch is recorded even when storing it fails.
      firstLaunch = true;
      preferences_.setText(installIdKey, *installId_);
    }
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("AnalyticsService: no install id"), error);
    // Still empty only when the reading failed. The id made here serves this run alone, and no
    // first launch is recorded, since an earlier id may exist.
    if (!installId_) installId_ = newId();
  }
  if (lifecycle) lifecycle_ = lifecycle->onChange([this](bool resumed) { lifecycleChanged(resumed); });
  if (firstLaunch) record(QStringLiteral("first_launch"));
  record(QStringLiteral("app_launch"));
}

// A repeated resume leaves the running stretch as it is, and a repeated pause finds engagedSince_
// empty and adds nothing.
void AnalyticsService::lifecycleChanged(bool resumed) {
  if (resumed) {
    if (!engagedSince_) engagedSince_ = clock_.elapsed();
  } else if (engagedSince_) {
    engaged_ += clock_.elapsed() - *std::exchange(engagedSince_, std::nullopt);
  }
}

// Closes the running stretch and opens the next at the same instant, so no time is lost or counted
// twice between two events. In the background engagedSince_ stays empty. After 5 s in front, 60 s
// behind and 2 s in front it returns 7000, and the sum starts again at 0.
qint64 AnalyticsService::takeEngagedMilliseconds() {
  const qint64 now = clock_.elapsed();
  if (engagedSince_) engaged_ += now - *std::exchange(engagedSince_, now);
  return std::exchange(engaged_, 0);
}

void AnalyticsService::record(const QString& name, const Json& params) {
  launch(keep(name, params), "AnalyticsService: an event could not be recorded");
}

// Takes its arguments by value, because the coroutine can be suspended after the caller's own
// variables are gone.
Task<> AnalyticsService::keep(QString name, Json params) {
  if (!enabled_ || !installId_) co_return;
  // A row that waits for consent keeps the time of its event, not that of its writing.
  const QString at = clock_.now().toString(Qt::ISODateWithMs);
  const QString locale = QLocale::system().name();
  static const QString version = operatingSystemVersion(systemDescription());  // Reads a file.
  QVariantMap row = {{QStringLiteral("id"), newId()},
                     {QStringLiteral("name"), name},
                     {QStringLiteral("params"), QString::fromUtf8(toJsonText(params))},
                     {QStringLiteral("client_id"), *installId_},
                     {QStringLiteral("session_id"), sessionStart_.toSecsSinceEpoch()},
                     {QStringLiteral("engagement_ms"), takeEngagedMilliseconds()},
                     {QStringLiteral("app_version"), AppVersion::ensure()},
                     {QStringLiteral("os"), operatingSystem},
                     {QStringLiteral("os_version"), version},
                     {QStringLiteral("locale"), locale.section(QLatin1Char('.'), 0, 0)},
                     {QStringLiteral("occurred_at"), at}};
  // The row already holds the text of params, so they can be moved from here on.
  appendAtMost(recent_, Event{name, std::move(params), at}, rememberedEvents);
  // An attached account is not enough: until its consent is read, the row waits.
  if (account_ && account_->consentRead)
    co_await write(account_, std::move(row));
  else
    appendAtMost(pending_, std::move(row), pendingRows);
}

// Catches its own errors, so that one failed row doesn't keep readConsent() from awaiting the rows
// after it.
Task<> AnalyticsService::write(std::shared_ptr<Account> account, QVariantMap row) {
  try {
    co_await AnalyticsRepository(account->database).insert(std::move(row));
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("AnalyticsService: write failed"), error);
  }
}

Task<> AnalyticsService::attach(std::shared_ptr<Database> database,
                                std::shared_ptr<Observable<bool>> syncedSinceOpen) {
  // Clears what waited for a former account. Rows raised while none was attached stay, and go to
  // this one.
  detach();
  const auto account = account_ = std::make_shared<Account>();
  account->database = std::move(database);
  account->syncedSinceOpen = std::move(syncedSinceOpen);
  // The account owns the subscriptions that hold this callback. A strong pointer here would be a
  // cycle, and the account would never be freed.
  const auto again = [weak = std::weak_ptr(account), owner = std::weak_ptr(self_)] {
    if (const auto account = weak.lock())
      launch(readConsent(account, owner), "AnalyticsService: consent could not be read");
  };
  // The value that arrives is ignored. It only prompts another reading, so a changed setting and a
  // finished sync take the same path.
  account->setting = UserSettingsRepository(account->database).watchValue([again](const auto&) { again(); });
  account->synced = account->syncedSinceOpen->listen([again](bool) { again(); });
  co_await readConsent(account, self_);
}

void AnalyticsService::detach() {
  // What waits was raised for this account: it must not reach the next one's table.
  if (account_) pending_.clear();
  account_.reset();
}

// Static and given a weak owner, because the service can be destroyed while the setting is being
// read.
Task<> AnalyticsService::readConsent(std::shared_ptr<Account> account,
                                     std::weak_ptr<AnalyticsService*> owner) {
  std::optional<QString> setting;
  try {
    setting = co_await UserSettingsRepository(account->database).getValue();
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("AnalyticsService: setting unreadable"), error);
    // consentRead stays as it was: rows that waited go on waiting until the next change prompts
    // another reading.
    co_return;
  }
  const auto alive = owner.lock();
  if (!alive) co_return;
  AnalyticsService& self = **alive;
  // Another account may have been attached during the reading, and this answer must not decide for
  // it.
  if (self.account_ != account) co_return;
  if (!setting && !account->syncedSinceOpen->value()) co_return;  // The answer may still be on its way.
  // Must come before the rows are handed over: a refusal empties pending_ here, and the loop below
  // finds nothing to write.
  self.setEnabled(enabledFromSetting(setting));
  account->consentRead = true;
  // All are handed to the database at once: an event that comes meanwhile must stand behind them.
  std::vector<Task<>> writes;
  for (const QVariantMap& row : std::exchange(self.pending_, {})) writes.push_back(write(account, row));
  for (const Task<>& written : writes) co_await written;
}

// Switching off also forgets the events kept for reports. A later reading of the setting replaces
// the value set here.
void AnalyticsService::setEnabled(bool enabled) {
  enabled_ = enabled;
  if (enabled) return;
  pending_.clear();
  recent_.clear();
}

Task<> AnalyticsService::sessionEnd() {
  if (!sessionStart_.isValid()) throw std::logic_error("the session never began");
  // Awaited rather than recorded, so that the caller can hold off closing until the row is
  // written. Without a known consent it completes with the row only in memory.
  co_await keep(QStringLiteral("session_end"),
                {{"session_duration_s", sessionStart_.secsTo(clock_.now())}, {"edits_made", edits_}});
}

// Counts each edit but reports few: "cut", "cut", "paste" raise one first_edit_action and two
// feature_used, while edits_ reaches 3.
void AnalyticsService::editMade(const QString& feature) {
  if (edits_++ == 0) record(QStringLiteral("first_edit_action"), {{"feature", feature}});
  if (featuresUsed_.insert(feature).second) record(QStringLiteral("feature_used"), {{"feature", feature}});
}

void AnalyticsService::inpaintingTriggered(const QString& trigger) {
  record(QStringLiteral("inpainting_triggered"), {{"trigger", trigger}});
}
void AnalyticsService::musicSeparationTriggered() { record(QStringLiteral("music_separation_triggered")); }
void AnalyticsService::assistantMessageSent(bool hasSelection) {
  record(QStringLiteral("assistant_message_sent"), {{"has_selection", hasSelection}});
}
void AnalyticsService::negativeFeedback(const QString& source) {
  record(QStringLiteral("negative_feedback"), {{"source", source}});
}
void AnalyticsService::rageClick(int clicks, const QString& screen) {
  record(QStringLiteral("rage_click"), {{"screen", screen}, {"clicks", clicks}});
}
void AnalyticsService::login(const QString& method) { record(QStringLiteral("login"), {{"method", method}}); }
void AnalyticsService::fileImported(const QString& format, const QString& source) {
  record(QStringLiteral("file_imported"), {{"format", format}, {"source", source}});
}
void AnalyticsService::exportFailed(const QString& errorType, const QString& format) {
  record(QStringLiteral("export_failed"), {{"format", withoutPoint(format)}, {"error_type", errorType}});
}
// A part of the recording is reported under another name, clip_created. The length is rounded to
// whole seconds, 2.5 to 3, and left out when it isn't known.
void AnalyticsService::exportCompleted(bool selectionOnly, const QString& format,
                                       std::optional<double> durationS) {
  Json params = {{"format", withoutPoint(format)}, {"scope", selectionOnly ? "selection" : "full"}};
  if (durationS) params["duration_s"] = qRound64(*durationS);
  record(selectionOnly ? QStringLiteral("clip_created") : QStringLiteral("export_completed"), params);
}
