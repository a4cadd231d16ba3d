/*
 * Keeps the notices in two lists matched by item number: the model's rows, which views draw, and
 * the live entries with callbacks and timers. Ordinary and loading notices both enter through one
 * method, which may replace an older one. They leave through another, which hands the entry back,
 * so that only the caller decides whether the dismissal callback runs.
 */
#include "ui_kit/views/toasts/orvo_toast.h"

OrvoToast& OrvoToast::instance() {
  static OrvoToast toasts;
  return toasts;
}

OrvoToast* OrvoToast::create(QQmlEngine*, QJSEngine*) {
  // The instance is a function's static object, so the QML engine must not delete it.
  QJSEngine::setObjectOwnership(&instance(), QJSEngine::CppOwnership);
  return &instance();
}

// Calls no dismissal callbacks. The item numbers go on counting, so an old number does not name a
// new notice.
void OrvoToast::reset(Clock& clock) {
  instance().live_.clear();
  instance().assign({});
  instance().clock_ = &clock;
}

OrvoToast::Item OrvoToast::show(const QString& message, ToastOptions options) {
  ToastNotice notice;
  notice.message = message;
  notice.title = options.title;
  notice.type = options.type;
  notice.actionLabel = options.onAction ? options.actionLabel : QString();
  notice.leadingIcon = options.leadingIcon;
  notice.leadingIconColor = options.leadingIconColor;
  notice.backgroundColor = options.backgroundColor;
  notice.borderColor = options.borderColor;
  // A text link takes the notice away with it, an action pill leaves it.
  const bool link = options.title.isEmpty() || options.type == OrvoToastType::Info;
  OrvoToast& toasts = instance();
  const Item item = toasts.add(std::move(notice), {.key = options.dedupeKey,
                                                   .onAction = std::move(options.onAction),
                                                   .closesAfterAction = link,
                                                   .onDismissed = std::move(options.onDismissed)});
  // The new entry is the last one. The timer keeps its number, not a pointer, and finds nothing if
  // the notice has gone.
  if (options.autoCloseDuration)
    toasts.live_.back().timer =
        toasts.clock_->startTimer(*options.autoCloseDuration, [item] { instance().expire(item); });
  return item;
}

OrvoToast::Item OrvoToast::add(ToastNotice notice, Live live) {
  notice.item = notice.place = live.item = ++last_;
  std::vector<ToastNotice> next = rows();
  const auto isReplaced = [&](const ToastNotice& shown) {
    const QString& key = std::ranges::find(live_, shown.item, &Live::item)->key;
    // If either has a key, both must match; a notice with a key does not replace one without.
    if (!key.isEmpty() || !live.key.isEmpty()) return key == live.key;
    // Item and place differ by nature, so they are made equal before the rest is compared.
    ToastNotice same = notice;
    same.item = shown.item;
    same.place = shown.place;
    return same == shown;
  };
  // A loading notice replaces none, since each belongs to its own owner, even with equal text.
  const auto old = notice.loading ? next.end() : std::ranges::find_if(next, isReplaced);
  if (old == next.end()) {
    next.push_back(notice);
  } else {
    std::erase_if(live_, [&](const Live& entry) { return entry.item == old->item; });
    notice.place = old->place;
    *old = notice;
  }
  live_.push_back(std::move(live));
  assign(std::move(next));
  return last_;
}

// Removes the notice from both lists before the caller runs any callback. An unknown number
// changes nothing; 0 is unknown too, as numbers begin at 1.
std::optional<OrvoToast::Live> OrvoToast::take(Item item) {
  const auto found = std::ranges::find(live_, item, &Live::item);
  if (found == live_.end()) return std::nullopt;
  Live taken = std::move(*found);
  live_.erase(found);
  std::vector<ToastNotice> next = rows();
  std::erase_if(next, [item](const ToastNotice& notice) { return notice.item == item; });
  assign(std::move(next));
  return taken;
}

void OrvoToast::dismiss(Item item) { instance().take(item); }

void OrvoToast::expire(Item item) {
  if (const auto closed = take(item); closed && closed->onDismissed) closed->onDismissed();
}

void OrvoToast::pressClose(int item) {
  const auto found = std::ranges::find(live_, item, &Live::item);
  if (found == live_.end() || !found->onClose) return expire(item);
  const auto react = found->onClose;  // It may take the notice away.
  react();
}

void OrvoToast::pressAction(int item) {
  const auto found = std::ranges::find(live_, item, &Live::item);
  if (found == live_.end() || !found->onAction) return;
  const bool closes = found->closesAfterAction;
  // Copied because the action may show or dismiss notices, which would invalidate the iterator.
  // Expiring one already gone does nothing.
  const auto action = found->onAction;
  action();
  if (closes) expire(item);
}

OrvoLoadingToast::OrvoLoadingToast(const QString& message, LoadingToastOptions options) {
  ToastNotice notice;
  notice.message = message;
  notice.loading = true;
  notice.closable = options.showCloseButton;
  notice.progressTime = int(options.progressAnimationDuration.count());
  item_ = OrvoToast::instance().add(std::move(notice), {.onClose = std::move(options.onClose)});
}

// Edits a copy of the rows and assigns it whole. The function must leave the item number alone, as
// later lookups need it.
void OrvoLoadingToast::change(const std::function<void(ToastNotice&)>& how) {
  OrvoToast& toasts = OrvoToast::instance();
  std::vector<ToastNotice> next = toasts.rows();
  for (ToastNotice& notice : next)
    if (notice.item == item_) how(notice);
  toasts.assign(std::move(next));
}
