#include <gtest/gtest.h>

#include <QImageWriter>
#include <QPainter>

#include "app/repositories/files/podcast_files_repository.h"
#include "app/state/people/contact_form.h"
#include "app/testing/scripted_transfers.h"
#include "app/testing/test_session.h"
#include "core/files/files.h"
#include "core/waiting/worker.h"
#include "packages/file_picker/file_picker.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"

namespace {

/// Left half red, right half blue, with a green border that a centred square cuts off.
QImage photo(QSize size, QImage::Format format = QImage::Format_RGB32) {
  QImage image(size, format);
  image.fill(format == QImage::Format_ARGB32 ? Qt::transparent : Qt::green);
  if (format == QImage::Format_ARGB32) return image;
  QPainter painter(&image);
  const int side = qMin(size.width(), size.height());
  QRect square(0, 0, side, side);
  square.moveCenter(image.rect().center());
  painter.fillRect(square, Qt::blue);
  painter.fillRect(square.adjusted(0, 0, -side / 2, 0), Qt::red);
  return image;
}

struct Pictures : testing::Test {
  ScriptedCloud cloud;
  TestSession session{transfersWith(cloud)};
  std::shared_ptr<ContactCubit> people = std::make_shared<ContactCubit>(session.cubit);

  void TearDown() override { people->close(); }
  QString file(const QString& name, const QImage& image, QImageIOHandler::Transformations turned = {}) {
    QImageWriter writer(session.folder.path(name));
    writer.setTransformation(turned);
    EXPECT_TRUE(writer.write(image));
    return session.folder.path(name);
  }
  QByteArray picture() { return resultOf(AvatarService::processAvatar(file("p.png", photo({60, 40})))); }
  bool uploaded(int count) {
    return waitFor([&] { return cloud.files.size() == count; });
  }
  QString fileIdOf(const QString& contact) {
    return session.text("SELECT avatar_file_id FROM contacts WHERE id = '" + contact + "'");
  }
};

}  // namespace

TEST_F(Pictures, AreTheMiddleOfThePhotoUprightAndOnWhite) {
  QImage stripes(1024, 1024, QImage::Format_RGB32);
  for (int y = 0; y < 1024; y++)
    for (int x = 0; x < 1024; x++) stripes.setPixel(x, y, x % 2 ? 0xFFFFFFFF : 0xFF000000);
  const struct {
    QString path;
    QColor left, right;
  } cases[] = {
      {file("wide.jpg", photo({800, 600})), Qt::red, Qt::blue},
      {file("high.png", photo({300, 900})), Qt::red, Qt::blue},
      {file("turned.jpg", photo({640, 600}), QImageIOHandler::TransformationRotate180), Qt::blue, Qt::red},
      {file("clear.png", photo({64, 64}, QImage::Format_ARGB32)), Qt::white, Qt::white},
      {file("fine.png", stripes), QColor(128, 128, 128), QColor(128, 128, 128)}};
  for (const auto& [path, left, right] : cases) {
    const QImage made = QImage::fromData(resultOf(AvatarService::processAvatar(path)), "JPEG");
    EXPECT_EQ(made.size(), QSize(512, 512));
    const auto isLike = [&](int x, const QColor& wanted) {
      const QColor color = made.pixelColor(x, 256);
      return qAbs(color.red() - wanted.red()) + qAbs(color.green() - wanted.green()) +
                 qAbs(color.blue() - wanted.blue()) <
             20;
    };
    EXPECT_TRUE(isLike(10, left) && isLike(500, right)) << path.toStdString();
  }
}

TEST_F(Pictures, WhatIsDamagedIsNoPicture) {
  for (const char* name : {"cut.jpg", "cut.png"}) {
    const QByteArray whole = readFile(file(name, photo({400, 400})));
    writeFileAtomically(session.folder.path(name), whole.left(whole.size() / 2));
    EXPECT_THROW(resultOf(AvatarService::processAvatar(session.folder.path(name))), std::runtime_error)
        << name;
  }
  writeFileAtomically(session.folder.path("text.png"), "no picture");
  EXPECT_THROW(resultOf(AvatarService::processAvatar(session.folder.path("text.png"))), std::runtime_error);
}

TEST_F(Pictures, TheOldOneGoesOnceTheContactIsSaved) {
  session.signIn("ann");
  const auto ben = resultOf(people->createContact({.firstName = "Ben"}, picture()));
  const QString first = fileIdOf(ben->id);
  EXPECT_TRUE(uploaded(1) && cloud.files.contains(first));
  EXPECT_TRUE(QFileInfo::exists(AvatarService::getLocalAvatarPath(first)));

  session.run("CREATE TRIGGER refuse INSTEAD OF UPDATE ON contacts BEGIN SELECT RAISE(ABORT, 'full'); END");
  EXPECT_FALSE(resultOf(people->updateContact(ben->id, {.firstName = "Benno"}, picture())));
  EXPECT_EQ(fileIdOf(ben->id), first);
  EXPECT_FALSE(AvatarService::getLocalAvatarPath(first).isEmpty());

  session.run("DROP TRIGGER refuse");
  EXPECT_TRUE(resultOf(people->updateContact(ben->id, {}, picture())));
  EXPECT_NE(fileIdOf(ben->id), first);
  EXPECT_EQ(session.text("SELECT count(*) FROM avatar_attachments WHERE state <> 2 AND id = '" +
                         fileIdOf(ben->id) + "'"),
            "1");
  EXPECT_TRUE(waitFor([&] { return AvatarService::getLocalAvatarPath(first).isEmpty(); }));

  // One of which the queue knows nothing is no obstacle.
  session.run("DELETE FROM avatar_attachments");
  EXPECT_TRUE(resultOf(people->updateContact(ben->id, {}, QByteArray())));
  EXPECT_EQ(fileIdOf(ben->id), "");
}

TEST_F(Pictures, OneThatTheCloudRefusesIsSentOnceAndHoldsUpNobodyWhoLeaves) {
  session.signIn("ann");
  cloud.server.on("POST /presign", {.status = 413});
  resultOf(people->createContact({.firstName = "Ben"}, picture()));
  const PodcastFilesRepository files(session.cubit->db(), "ann");
  EXPECT_TRUE(waitFor([&] { return !resultOf(files.hasPendingAvatarUploads()); }));
  // Each new picture has the queue look at all that wait.
  const auto asked = [&] { return cloud.server.requests("POST /presign").size(); };
  const auto before = asked();
  resultOf(people->createContact({.firstName = "Cleo"}, picture()));
  EXPECT_TRUE(waitFor([&] { return !resultOf(files.hasPendingAvatarUploads()); }));
  EXPECT_EQ(asked(), before + 1);
}

TEST_F(Pictures, OneThatIsStillPreparedHoldsTheFormUpAndCanBeTakenAway) {
  const QString path = file("p.png", photo({600, 400}));
  const auto person = FilePicker::answerWith([&](auto&) { return QStringList(path); });
  ContactForm form;
  form.choosePicture();
  EXPECT_TRUE(waitFor([&] { return form.picturePath() == path; }));
  EXPECT_TRUE(form.canSave());

  bool wasBusy = false;
  QObject::connect(&form, &ContactForm::changed, [&] {
    if (form.canSave()) return;
    wasBusy = true;
    form.removePicture();
  });
  form.choosePicture();
  ASSERT_TRUE(waitFor([&] { return wasBusy; }));
  workerPool()->waitForDone();
  TestClock::settle();
  EXPECT_EQ(form.picturePath(), "");
}

TEST_F(Pictures, ComeFromTheCloudAndALostOneHoldsNobodyUp) {
  session.signIn("ann");
  session.run(
      "INSERT INTO contacts(id, owner_id, first_name, avatar_file_id) VALUES ('ben', 'ann', 'Ben', 'b')");
  resultOf(session.cubit->signOut({.keepLocalData = true}));
  session.run(
      "INSERT INTO avatar_attachments(id, filename, state, meta_data) VALUES ('gone', "
      "'attachments/gone.jpg', 1, "
      "'{}')");
  session.run(
      "INSERT INTO contact_avatar_attachments_queue(id, state, size) VALUES ('earlier', 0, 5), ('done', 3, "
      "5)");
  writeFileAtomically(AppPaths::attachments() + "/earlier.jpg", "photo");
  cloud.files["b"] = picture();
  session.signIn("ann");
  EXPECT_TRUE(waitFor([&] { return !AvatarService::getLocalAvatarPath("b").isEmpty(); }));
  EXPECT_TRUE(waitFor([&] { return cloud.files.value("earlier") == "photo"; }));
  EXPECT_EQ(session.text("SELECT count(*) FROM avatar_attachments WHERE id IN ('gone', 'done')"), "0");
  EXPECT_EQ(session.text("SELECT count(*) FROM contact_avatar_attachments_queue"), "0");
  EXPECT_EQ(AvatarService::getLocalAvatarPath("../b"), "");
}
