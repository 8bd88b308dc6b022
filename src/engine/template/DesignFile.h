#pragma once

#include "base/Json.h"
#include "core/collections/BXList.h"
#include "engine/routine/Routine.h"
#include "engine/scene/SceneObject.h"

#include <filesystem>
#include <functional>
#include <typeinfo>

// The files that designers write: templates, scenes and data assets. They are JSON with comments.
//
//   { "name": "UISpin",                                        // a template is one object
//     "position": [0, 1.5, 0],                                 // also "rotation", in degrees, and "scale"
//     "components": [ { "type": "UISpin", "m_timeToShow": 1.0,
//                       "m_holder": "@holder",                 // an object of this file, by its path from the root
//                       "m_image": "@holder/sprite",           // its first component that fits the field
//                       "m_other": "@holder:SpriteRenderer",   // or the first of that class
//                       "m_icon": "res:gui/icons/axe" } ],     // an asset or a template, for fields that hold a Ref
//     "children": [ { "name": "holder", "active": false, "children": [ { "name": "sprite", ... } ] } ] }
//
//   { "name": "ok", "template": "ui/Button",                   // an object that starts as a copy of that template
//     "components": [ { "type": "Button", "m_key": "ok" } ],   // changes fields of its components, or adds components
//     "children": [ { "name": "icon", "active": false } ] }    // changes its children, by name, or adds children
//
//   { "objects": [ { "name": "launcher", ... }, ... ] }        // a scene; its paths start with the name of an object
//
//   { "type": "ColorSettings", "Warning": [1, 0.4, 0, 1] }     // a data asset: the fields of one class
//
// If two classes have the same name, write the name with its namespace: "ZR_Client.LoadingScreenView". If a class has a
// public OnDeserialization(), it is called when all fields of the file are set. In this function, the class can derive
// empty fields from other components.

namespace engine {

/// The input for reading a file, and the errors that were found.
struct DesignFile {
    std::string Path; // used in error messages
    /// Loads the asset for a "res:" reference. `type` is the class of the field.
    using AssetFinder = std::function<base::Ref<Object>(std::string_view path, const std::type_info& type)>;
    AssetFinder FindAsset;
    /// Each message names the file and the field: "ui/UISpin: holder/UISpin.m_speed: There is no such field."
    /// Everything that is valid is still read.
    BXList<std::string> Errors;

    /// False in a program that contains only a part of the game: unknown components are then skipped.
    static inline bool HasAllClasses = true;
};

/// Returns null if the text isn't valid JSON, or describes too many objects or components.
base::Ref<SceneObject> ReadTemplate(std::string_view text, DesignFile& file);
BXList<base::Ref<SceneObject>> ReadScene(std::string_view text, DesignFile& file);
/// Also returns null if there is no such class.
base::Ref<Object> ReadDataAsset(std::string_view text, DesignFile& file);

/// Reads a template or a data asset, depending on the design. Each step handles a single object or component, so that
/// none takes long. Errors are logged.
Routine<base::Ref<Object>> ReadInSteps(base::Json design, DesignFile file);
Routine<BXList<base::Ref<SceneObject>>> ReadSceneInSteps(base::Json design, DesignFile file);

/// Returns the errors in all design files of a folder and its subfolders, sorted by path. JSON files without "objects",
/// "type", "components" or "children" are ignored.
BXList<std::string> CheckDesignFiles(const std::filesystem::path& folder, const DesignFile::AssetFinder& findAsset);

}
