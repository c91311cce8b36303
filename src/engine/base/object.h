// Counted objects with strong and weak pointers. The last strong pointer that goes takes
// the object with it, and by then its weak pointers are empty. Counting is not atomic:
// objects stay on the thread with the GL context.
#pragma once

#include <concepts>
#include <cstddef>
#include <utility>

namespace engine {

class Object { // made with make<T>(), never with new
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    int uses() const; // strong pointers that hold it

protected:
    Object() = default; // counts 1 at once: a constructor may hand out Ref(this)
    virtual ~Object();

private:
    template<class T> friend class Ref;
    template<class T> friend class Weak;

    struct Life { // outlives the object as long as a weak pointer looks at it
        bool over = false;
        int watchers = 0;
    };

    void retain() const { ++count; }
    void release() const {
        if (--count == 0)
            die();
    }
    void die() const;
    Life* watch() const;
    static void unwatch(Life* life);

    mutable int count = 1;
    mutable Life* life = nullptr;
};

template<class T> class Ref { // strong; may be null
public:
    Ref(std::nullptr_t = nullptr) {}
    explicit Ref(T* object) : object(object) {
        if (object)
            counted(object)->retain();
    }
    Ref(const Ref& other) : Ref(other.object) {}
    Ref(Ref&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    template<class U>
    requires std::convertible_to<U*, T*> Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.get())) {}
    ~Ref() {
        if (object)
            counted(object)->release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(object, other.object);
        return *this;
    }

    T* get() const { return object; }
    T* operator->() const { return object; }
    T& operator*() const { return *object; }
    explicit operator bool() const { return object != nullptr; }
    bool operator==(const Ref& other) const { return object == other.object; }

private:
    template<class U, class... Args> friend Ref<U> make(Args&&... args);

    static const Object* counted(const T* object) { return object; }

    T* object = nullptr;
};

template<class T> class Weak { // answers null once the object has died
public:
    Weak(T* object = nullptr) : object(object), life(object ? counted(object)->watch() : nullptr) {}
    Weak(const Weak& other) : object(other.object), life(other.life) {
        if (life)
            ++life->watchers;
    }
    Weak(Weak&& other) noexcept
        : object(std::exchange(other.object, nullptr)),
          life(std::exchange(other.life, nullptr)) {}
    ~Weak() { Object::unwatch(life); }
    Weak& operator=(Weak other) noexcept {
        std::swap(object, other.object);
        std::swap(life, other.life);
        return *this;
    }

    T* get() const { return life && !life->over ? object : nullptr; }

private:
    static const Object* counted(const T* object) { return object; }

    T* object;
    Object::Life* life;
};

template<class T, class... Args> Ref<T> make(Args&&... args) {
    Ref<T> made;
    made.object = new T(std::forward<Args>(args)...); // brings its own first count
    return made;
}

} // namespace engine
