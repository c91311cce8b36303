# In place of the toolchain file of Android's kit, for .ci/run: this machine's compiler, but CMake takes it
# for a build for Android and finds nothing outside a root of its own. That has the libraries and no more.
set(CMAKE_SYSTEM_NAME Android)
set(CMAKE_SYSTEM_VERSION 1) # then CMake itself looks for no kit
# The kit's compiler has jni.h, this one has to be told.
set(JNI_INCLUDE_DIRS /usr/lib/jvm/default-java/include /usr/lib/jvm/default-java/include/linux)

execute_process(COMMAND pkg-config --variable=libdir sdl2 OUTPUT_VARIABLE libraries OUTPUT_STRIP_TRAILING_WHITESPACE)
set(CMAKE_FIND_ROOT_PATH ${CMAKE_BINARY_DIR}/root)
file(MAKE_DIRECTORY ${CMAKE_FIND_ROOT_PATH}/usr)
file(CREATE_LINK ${libraries} ${CMAKE_FIND_ROOT_PATH}/usr/lib SYMBOLIC)
set(CMAKE_FIND_ROOT_PATH_MODE_PROGRAM NEVER)
set(CMAKE_FIND_ROOT_PATH_MODE_LIBRARY ONLY)
set(CMAKE_FIND_ROOT_PATH_MODE_INCLUDE ONLY)
set(CMAKE_FIND_ROOT_PATH_MODE_PACKAGE ONLY)
