#pragma once

#include "base/Json.h"
#include "core/collections/BXList.h"
#include "engine/routine/Routine.h"
#include "engine/scene/SceneObject.h"

#include <filesystem>
#include <functional>
#include <typeinfo>

// The files that designers write: templates, scenes and data assets. They are JSON, with comments.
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
//   { "name": "ok", "template": "ui/Button",                   // an object that begins as a copy of that template
//     "components": [ { "type": "Button", "m_key": "ok" } ],   // and gets what stands here: fields of its components
//     "children": [ { "name": "icon", "active": false } ] }    // and of its children, by their names, and more of both
//
//   { "objects": [ { "name": "launcher", ... }, ... ] }        // a scene; its paths begin with such a name
//
//   { "type": "ColorSettings", "Warning": [1, 0.4, 0, 1] }     // a data asset: the fields of one class
//
// Where two classes share a name, it is written with its namespace: "ZR_Client.LoadingScreenView". A class with a
// public OnDeserialization() gets it called when all fields of the file are set; there it may fill those left empty
// from its neighbours.

namespace engine {

/// What reading a file needs, and what was wrong with it.
struct DesignFile {
    std::string Path; // for the messages
    /// Loads what "res:" names. The class is that of the field.
    using AssetFinder = std::function<base::Ref<Object>(std::string_view path, const std::type_info& type)>;
    AssetFinder FindAsset;
    /// Each names file and field: "ui/UISpin: holder/UISpin.m_speed: There is no such field." What is right is read all
    /// the same.
    BXList<std::string> Mistakes;

    /// False in a program that has only a part of the game: components that it doesn't know are left out.
    static inline bool HasAllClasses = true;
};

/// None for a text that is no JSON.
base::Ref<SceneObject> ReadTemplate(std::string_view text, DesignFile& file);
BXList<base::Ref<SceneObject>> ReadScene(std::string_view text, DesignFile& file);
/// None also when there is no such class.
base::Ref<Object> ReadDataAsset(std::string_view text, DesignFile& file);

/// A template or a data asset, whichever the design is. Each step works on one object or component, so none takes long.
/// Mistakes are logged.
Routine<base::Ref<Object>> ReadInSteps(base::Json design, DesignFile file);
Routine<BXList<base::Ref<SceneObject>>> ReadSceneInSteps(base::Json design, DesignFile file);

/// The mistakes in all design files of a folder and the folders in it, in the order of their paths. JSON files without
/// objects, components and type are none of them.
BXList<std::string> CheckDesignFiles(const std::filesystem::path& folder, const DesignFile::AssetFinder& findAsset);

}
