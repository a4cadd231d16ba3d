/*
 * Keeps a stack of full-window pages over a first child that isn't in the stack. push() creates a
 * page, hides the one below and suspends until pop() settles the answer. pop() runs when the upper
 * page emits `closed` or when popToFirst() clears the stack; returnToFirst() asks the LeaveGuards
 * before that. The upper page is published through an Observable that outlives the navigator.
 */
#include "app/views/shell/window/app_navigator.h"

#include <QQmlEngine>
#include <QQuickWindow>

#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/modal_host.h"
#include "ui_kit/views/overlay/picker_popover.h"

namespace {
QPointer<AppNavigator> theNavigator;

LeaveGuard* guardOf(const QQuickItem* page) {
  return page->findChild<LeaveGuard*>({}, Qt::FindDirectChildrenOnly);
}
}  // namespace

Task<bool> LeaveGuard::mayGo() {
  // A second asker joins the open question instead of raising another.
  if (question_) co_return co_await SharedResult<bool>(*question_);
  const SharedResult<bool> question;
  // Stored before the signal, since a handler may call answer() at once.
  question_ = question;
  Q_EMIT asked();
  co_return co_await question;
}

void LeaveGuard::answer(bool mayGo) {
  // Emptied before it is set, so a repeated answer finds nothing to do.
  if (const auto question = std::exchange(question_, std::nullopt)) question->set(mayGo);
}

AppNavigator::AppNavigator(QQuickItem* parent) : QQuickItem(parent) { theNavigator = this; }

AppNavigator::~AppNavigator() {
  upperPage().set(nullptr);
  // Ends each push() that still waits, without an answer.
  for (const Page& page : pages_) page.answer.set();
}

AppNavigator* AppNavigator::instance() { return theNavigator; }

Observable<QQuickItem*>& AppNavigator::upperPage() {
  static Observable<QQuickItem*> page;
  return page;
}

Task<QVariant> AppNavigator::push(QUrl view, QVariantMap properties, PageArrival arrival) {
  PickerPopover::dismissAll();
  QQmlComponent component(qmlEngine(this), view);
  // Read before createView() adds the new page. It needs the first page to be there already.
  QQuickItem* below = childItems().last();
  QQuickItem* page = createView(component, this, properties);
  if (!page) co_return QVariant();
  const SharedResult<QVariant> answer;
  pages_.push_back({page, arrival, window()->activeFocusItem(), answer});
  connect(page, SIGNAL(closed(QVariant)), this, SLOT(pageClosed(QVariant)));
  fill();
  below->setVisible(false);
  animatePageArrival(page, arrival);
  page->forceActiveFocus();
  upperPage().set(page);
  co_return co_await answer;
}

void AppNavigator::pop(const QVariant& answer) {
  const Page page = pages_.back();
  pages_.pop_back();
  upperPage().set(pages_.empty() ? nullptr : pages_.back().view);
  // Taking the page out makes the one below the last child, which the next lines rely on;
  // deleteLater() alone would leave it in childItems() for now.
  page.view->setParentItem(nullptr);
  page.view->deleteLater();  // It may be the one that asked for its end.
  childItems().last()->setVisible(true);
  animatePageArrival(childItems().last(),
                     page.arrival == PageArrival::Opened ? PageArrival::Uncovered : page.arrival);
  if (page.focusedBefore) page.focusedBefore->forceActiveFocus();
  page.answer.set(answer);
  // Agrees on behalf of a page that closed while returnToFirst() was asking it.
  if (LeaveGuard* guard = guardOf(page.view)) guard->answer(true);
}

void AppNavigator::pageClosed(const QVariant& answer) {
  // A signal from a covered page is ignored.
  if (!pages_.empty() && sender() == pages_.back().view) pop(answer);
}

void AppNavigator::popToFirst() {
  if (pages_.empty()) return;
  // They are about what goes.
  PickerPopover::dismissAll();
  ModalHost::closeAll(window());
  while (!pages_.empty()) pop({});
}

Task<bool> AppNavigator::returnToFirst() {
  const QPointer<AppNavigator> self(this);
  std::vector<QPointer<LeaveGuard>> guards;
  // Asks from the upper page down. The guards are held weakly, because a page can close while
  // another is being asked.
  for (size_t i = pages_.size(); i-- > 0;) guards.emplace_back(guardOf(pages_[i].view));
  for (const auto& guard : guards)
    if (guard && !co_await guard->mayGo()) co_return false;
  if (self) popToFirst();
  co_return bool(self);
}

void AppNavigator::fill() {
  for (QQuickItem* page : childItems()) page->setSize(size());
}

void AppNavigator::componentComplete() {
  QQuickItem::componentComplete();
  fill();
}

void AppNavigator::itemChange(ItemChange change, const ItemChangeData& value) {
  QQuickItem::itemChange(change, value);
  if (change == ItemVisibleHasChanged && !value.boolValue && window()) ModalHost::closeAll(window());
}

void AppNavigator::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  fill();
}
