/*
 * Has ffmpeg make real sound and video files, cuts them short or edits their bytes, and checks
 * what MediaHead::read then says of them. The tests share one temporary folder, where `lengthOf`
 * writes its bytes over those of the call before, and they need an ffmpeg that QProcess can find.
 */
#include "app/services/engine/imports/media_head.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QProcess>

#include "core/files/files.h"
#include "testing/print_text.h"
#include "testing/temporary_folder.h"

namespace {

const TemporaryFolder& folder() {
  static const TemporaryFolder folder;
  return folder;
}

/// Twenty seconds of a sweep, as ffmpeg writes them with these arguments.
QString sound(const QStringList& arguments) {
  const QString path = folder().path(arguments.last());
  const QStringList all =
      QStringList{
          "-v", "error", "-y", "-f", "lavfi", "-i", "aevalsrc=0.5*sin(300*t*t)|0.3*sin(500*t):s=44100:d=20"} +
      arguments.mid(0, arguments.size() - 1) + QStringList{path};
  EXPECT_EQ(QProcess::execute("ffmpeg", all), 0) << arguments.join(' ').toStdString();
  return path;
}

using Length = MediaHead::Length;

Length lengthOf(const QByteArray& bytes) {
  writeFileAtomically(folder().path("part"), bytes);
  return MediaHead::read(folder().path("part")).length;
}

TEST(MediaHead, AFileThatEndsTooEarlyIsToldFromAWholeOne) {
  for (const QStringList& arguments : {QStringList{"a.wav"},
                                       {"b.flac"},
                                       {"-sample_fmt", "s32", "-compression_level", "12", "c.flac"},
                                       {"d.m4a"},
                                       {"-movflags", "+faststart", "e.m4a"},
                                       {"-f", "wav", "-rf64", "always", "f.wav"},
                                       {"-c:a", "pcm_s24le", "g.mov"}}) {
    SCOPED_TRACE(arguments.last().toStdString());
    const QByteArray bytes = readFile(sound(arguments));
    EXPECT_EQ(lengthOf(bytes), Length::Kept);
    // A FLAC file counts as whole when a frame ends within half a second of the promised end, so
    // even the smallest cut must take more.
    for (const double part : {0.01, 0.5, 0.95})
      EXPECT_EQ(lengthOf(bytes.left(qsizetype(part * double(bytes.size())))), Length::CutOff);
  }
}

TEST(MediaHead, AWavFileMayNotKnowItsLength) {
  QByteArray bytes = readFile(sound({"recorded.wav"}));
  // A recorder writes it at the end or now and then, and a program that writes into a pipe never does.
  for (const quint32 claimed : {0u, 0xFFFFFFFFu, 0x7FFFFFFFu, 100'000u}) {
    // The first three count as unknown by their value. 100'000 ends amid some 3.5 million bytes of
    // sound, where samples stand instead of the name of a chunk.
    std::memcpy(bytes.data() + bytes.indexOf("data") + 4, &claimed, 4);
    EXPECT_EQ(lengthOf(bytes), Length::Unwritten) << claimed;
  }
}

TEST(MediaHead, AWavFileOfNothingButZerosIsSoonGivenUp) {
  writeFileAtomically(folder().path("zeros.wav"), QByteArray("RIFF\0\0\0\0WAVE", 12));
  ASSERT_TRUE(QFile::resize(folder().path("zeros.wav"), qint64(1) << 40));  // It takes no room.
  // Each chunk of zeros has the length 0 and moves the search on by 8 bytes, so it ends after
  // 100'000 steps, 800'000 bytes into the terabyte.
  EXPECT_EQ(MediaHead::read(folder().path("zeros.wav")).length, Length::CutOff);
}

TEST(MediaHead, AVideoTellsItsAudioTracks) {
  // Input 0, the sweep, is mapped twice. Input 1 is the picture, whose track isn't counted.
  const QString screen = sound({"-f", "lavfi", "-i", "testsrc=s=64x64:d=2", "-map", "0", "-map", "0", "-map",
                                "1", "-t", "2", "screen.mp4"});
  EXPECT_EQ(MediaHead::read(screen).audioTracks, 2);
  EXPECT_EQ(MediaHead::read(sound({"talk.mp3"})).audioTracks, 0);
}

}  // namespace
