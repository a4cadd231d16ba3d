/*
 * Answers the drags of files over Home. Entering, moving and dropping go through one check, which
 * accepts or refuses the event and finds the region that QML is told of. A drop that passes it
 * hands its URLs to the imports.
 */
#include "app/views/home/drop/import_drop_target.h"

#include <QMimeData>

#include "ui_kit/views/overlay/modal_host.h"
#include "ui_kit/window/window_services.h"

ImportDropTarget::ImportDropTarget(QQuickItem* parent) : QQuickItem(parent) { setFlag(ItemAcceptsDrops); }

bool ImportDropTarget::isCovered() const {
  const auto above = WindowServices::of(window()).overlay->childItems();
  return std::any_of(above.begin(), above.end(),
                     [](QQuickItem* item) { return qobject_cast<ModalHost*>(item) && item->isVisible(); });
}

void ImportDropTarget::hover(QDropEvent* event) {
  const bool takes =
      event->mimeData()->hasUrls() && event->possibleActions().testFlag(Qt::CopyAction) && !isCovered();
  // Never the action that was proposed: after a move, the file manager deletes the user's file.
  event->setDropAction(Qt::CopyAction);
  event->setAccepted(takes);
  // Imports that take no drops clear the region but leave the event accepted, so that a drop still
  // reaches dropFiles.
  if (!takes || !imports_->acceptsDrops()) return setRegion(ImportDropRegions::None);
  const bool isOverColumn =
      navColumn_ && navColumn_->contains(navColumn_->mapFromItem(this, event->position()));
  setRegion(isOverColumn ? ImportDropRegions::NavColumn : ImportDropRegions::MainContent);
}

void ImportDropTarget::dragEnterEvent(QDragEnterEvent* event) { hover(event); }
void ImportDropTarget::dragMoveEvent(QDragMoveEvent* event) { hover(event); }

void ImportDropTarget::dropEvent(QDropEvent* event) {
  // Checked anew, as a dialog may have opened since the last move.
  hover(event);
  setRegion(ImportDropRegions::None);
  if (event->isAccepted()) imports_->dropFiles(event->mimeData()->urls());
}

void ImportDropTarget::setRegion(ImportDropRegions::Value region) {
  // The new value is in place before the signal, and moves within one region signal nothing.
  if (region == std::exchange(region_, region)) return;
  Q_EMIT regionChanged();
}
