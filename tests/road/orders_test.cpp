// The orders of walk and workbench.
#include "programs/walk/orders.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "tests/temporary_folder.h"

namespace {

// The picture comes first in every list, so its file shows whether following had begun: it must
// exist for code 1 and be absent for code 2.
TEST(Orders, AreCheckedBeforeTheFirstOneIsFollowed) {
  const TemporaryFolder folder;
  const std::string file = folder.path + "seen.png", picture = "picture " + file;
  const struct {
    const char* order;
    int code;
  } cases[] = {{"names", 0},     {"wait 0.1", 0}, {"tap 10 20", 0}, {"tap Nobody", 1},
               {"wait long", 2}, {"drag 1 2", 2}, {"fly", 2}};
  for (const auto& c : cases) {
    Driver player({72, 128});
    // All cases share the folder, so a picture from the case before would mislead.
    std::filesystem::remove(file);
    EXPECT_EQ(FollowOrders(player, std::vector{picture, std::string(c.order)}), c.code) << c.order;
    EXPECT_EQ(std::filesystem::exists(file), c.code < 2) << c.order;
  }
}

}  // namespace
