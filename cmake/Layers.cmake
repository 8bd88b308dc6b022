# Unity build: parsing headers takes three quarters of the compile time, so several sources are compiled as one: those
# of a folder, and those of the following folders if they fit. So helper functions need names that are unique among
# these sources. The generated files are the same in every checkout, and only change if a source is added or removed.
#
# Arguments: the variable for the generated files, the sources' root folder, the folder for the generated files in the
# build folder, the maximum number of sources in each, and the sources.
function(pieces result from to most)
    set(folders)
    foreach(source ${ARGN})
        file(RELATIVE_PATH path ${CMAKE_SOURCE_DIR}/${from} ${source})
        get_filename_component(folder ${path} DIRECTORY)
        list(APPEND folders ${folder})
        list(APPEND in_${folder} "#include \"${path}\"\n")
    endforeach()
    list(REMOVE_DUPLICATES folders)
    set(made)
    set(room 0) # left in the last piece
    set(previous_top_folder)
    foreach(folder ${folders})
        list(LENGTH in_${folder} count)
        string(REGEX MATCH "^[^/]+" top_folder ${folder})
        if(count GREATER room OR NOT top_folder STREQUAL previous_top_folder)
            set(room 0)
        endif()
        set(previous_top_folder ${top_folder})
        set(number 0)
        foreach(line IN LISTS in_${folder})
            if(room EQUAL 0)
                set(piece ${CMAKE_BINARY_DIR}/${to}/${folder}/${number}.cpp)
                list(APPEND made ${piece})
                set(room ${most})
            endif()
            string(APPEND text_${piece} "${line}")
            math(EXPR room "${room} - 1")
            math(EXPR number "${number} + 1")
        endforeach()
    endforeach()
    foreach(piece ${made})
        file(CONFIGURE OUTPUT ${piece} CONTENT "${text_${piece}}" @ONLY)
    endforeach()
    set(${result} ${made} PARENT_SCOPE)
endfunction()

# Each layer is a library with all sources in its folders. A layer may only use layers before it.
function(layer name)
    cmake_parse_arguments(L "" "" "FOLDERS;USES;PACKAGES" ${ARGN})
    set(sources)
    foreach(folder ${L_FOLDERS})
        file(GLOB_RECURSE found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${folder}/*.cpp)
        list(FILTER found EXCLUDE REGEX "/Main\\.cpp$") # belongs to a program
        list(APPEND sources ${found})
    endforeach()
    if(NOT sources) # the layer has no files yet
        add_library(${name} INTERFACE)
        target_link_libraries(${name} INTERFACE ${L_USES})
        return()
    endif()
    pieces(sources src pieces 16 ${sources})
    add_library(${name} STATIC EXCLUDE_FROM_ALL ${sources}) # only built as a dependency
    use_pch(${name} Std)
    # Links the whole archive, since described classes can be found by name without being referenced.
    target_link_options(${name} INTERFACE
        "SHELL:-Wl,--whole-archive \"$<TARGET_FILE:${name}>\" -Wl,--no-whole-archive")
    target_link_libraries(${name} PUBLIC ${L_USES})
    foreach(package ${L_PACKAGES})
        if(NOT TARGET PkgConfig::${package})
            pkg_check_modules(${package} REQUIRED IMPORTED_TARGET GLOBAL ${package})
        endif()
        target_link_libraries(${name} PUBLIC PkgConfig::${package})
    endforeach()
endfunction()

layer(foundation FOLDERS base core async logging
    PACKAGES fmt spdlog simdjson pugixml zlib openssl libcurl libutf8proc libzip libidn2)
target_link_libraries(foundation PUBLIC backtrace) # has no pkg-config file
target_compile_options(foundation PRIVATE -ffunction-sections -fdata-sections) # small programs only link what they use
layer(net FOLDERS net USES foundation PACKAGES libenet)
target_link_libraries(net PUBLIC wslay) # has no pkg-config file
layer(engine FOLDERS engine USES foundation
    PACKAGES sdl2 libpng libturbojpeg epoxy freetype2 harfbuzz libunibreak tinygltf bullet sndfile openal)
target_link_libraries(engine PUBLIC DetourTileCache DetourCrowd Detour Recast) # have no pkg-config files
target_include_directories(engine SYSTEM PRIVATE /usr/include/imgui)
target_link_libraries(engine PUBLIC imgui stb)
target_compile_definitions(engine PRIVATE "RIMEHOLD_VERSION=\"${PROJECT_VERSION}\"")
layer(game FOLDERS game USES net)
layer(village FOLDERS village USES game)
layer(protocol FOLDERS protocol USES village)
layer(servers FOLDERS servers USES protocol PACKAGES sqlite3)
add_executable(rimehold-servers EXCLUDE_FROM_ALL src/servers/program/Main.cpp)
use_pch(rimehold-servers Std)
target_link_libraries(rimehold-servers PRIVATE servers)
layer(app FOLDERS app USES protocol engine)
layer(services FOLDERS services USES app)
target_link_libraries(services PUBLIC opus)
# The reminders' program runs for days in the background, so it only contains the code that it uses.
pkg_check_modules(libsystemd REQUIRED IMPORTED_TARGET GLOBAL libsystemd)
add_executable(rimehold-reminders EXCLUDE_FROM_ALL src/services/reminders/Main.cpp src/services/reminders/Notice.cpp
    src/engine/app/Programs.cpp)
use_pch(rimehold-reminders Std)
add_dependencies(rimehold-reminders foundation)
target_link_options(rimehold-reminders PRIVATE -Wl,--gc-sections,--as-needed)
target_link_libraries(rimehold-reminders PRIVATE $<TARGET_FILE:foundation> PkgConfig::fmt PkgConfig::simdjson
    PkgConfig::libutf8proc PkgConfig::openssl backtrace PkgConfig::libsystemd)
if(RIMEHOLD_FLAGS MATCHES "sanitize") # sanitizers keep the unused code, which needs all libraries
    target_link_libraries(rimehold-reminders PRIVATE $<TARGET_PROPERTY:foundation,LINK_LIBRARIES>)
endif()
layer(arena FOLDERS arena USES services)
layer(battlehost FOLDERS battlehost USES arena)
add_executable(rimehold-battle-host EXCLUDE_FROM_ALL src/battlehost/Main.cpp)
use_pch(rimehold-battle-host Std)
target_link_libraries(rimehold-battle-host PRIVATE battlehost)
layer(ui FOLDERS ui USES battlehost)
layer(client FOLDERS client USES ui)
layer(screens FOLDERS screens USES client)
layer(tutorial FOLDERS tutorial USES screens)
layer(devtools FOLDERS devtools USES tutorial)
