// The memory of one battle. Everything created here lives until the battle ends, so plain pointers are always safe, and
// even a dead unit can be asked for its position.
#pragma once

#include <cstddef>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>
#include <vector>

namespace battle {

class Arena {
 public:
  Arena() = default;
  Arena(const Arena&) = delete;
  Arena& operator=(const Arena&) = delete;
  ~Arena() {
    for (Ending* ending = lastEnding; ending; ending = ending->before) ending->destroy(ending->object);
  }

  template <class T, class... Args>
  T* Make(Args&&... args) {
    if constexpr (std::is_trivially_destructible_v<T>) {
      return new (Allocate(sizeof(T), alignof(T))) T(std::forward<Args>(args)...);
    } else {
      auto* ending = new (Allocate(sizeof(Ending), alignof(Ending))) Ending;
      T* object = new (Allocate(sizeof(T), alignof(T))) T(std::forward<Args>(args)...);
      *ending = {object, [](void* gone) { static_cast<T*>(gone)->~T(); }, lastEnding};
      lastEnding = ending;
      return object;
    }
  }

 private:
  // Objects are destroyed in reverse order, because later ones may refer to earlier ones.
  struct Ending {
    void* object;
    void (*destroy)(void*);
    Ending* before;
  };
  static constexpr size_t BlockSize = 64 * 1024;

  void* Allocate(size_t size, size_t alignment) {
    void* place = next;
    if (!std::align(alignment, size, place, left)) {
      left = size + alignment > BlockSize ? size + alignment : BlockSize;
      blocks.push_back(std::make_unique_for_overwrite<std::byte[]>(left));
      place = blocks.back().get();
      std::align(alignment, size, place, left);
    }
    next = static_cast<std::byte*>(place) + size;
    left -= size;
    return place;
  }

  std::vector<std::unique_ptr<std::byte[]>> blocks;
  void* next = nullptr;
  size_t left = 0;
  Ending* lastEnding = nullptr;
};

}  // namespace battle
