#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/SceneObject.h"

#include <filesystem>
#include <functional>
#include <typeinfo>

// The files that designers write: templates, scenes and data assets. They are JSON, with comments.
//
//   { "name": "UISpin",                                        // a template is one object
//     "position": [0, 1.5, 0],                                 // also "rotation" in degrees, "scale", "tag" and "layer"
//     "components": [ { "type": "UISpin", "m_timeToShow": 1.0,
//                       "m_holder": "@holder",                 // an object below this template's root
//                       "m_image": "@holder/sprite:SpriteRenderer",    // one of its components
//                       "m_icon": "res:gui/icons/axe" } ],     // an asset or a template
//     "children": [ { "name": "holder", "active": false, "children": [ { "name": "sprite", ... } ] } ] }
//
//   { "objects": [ ... ] }                                     // a scene; "@/Door/handle" begins at its root
//
//   { "type": "ColorSettings", "Warning": [1, 0.4, 0, 1] }     // a data asset: the fields of one class
//
// A component is named by its class, with the namespace where two classes share the name. "@" is the root itself. The
// class may be left out where the field tells it. Fields that name objects of the file are a Handle, those that name
// assets and templates a base::Ref.

namespace engine {

/// What reading a file needs, and what was wrong with it.
struct DesignFile {
    /// Loads what "res:" names; none when there is no such asset. The class is that of the field.
    using AssetFinder = std::function<base::Ref<Object>(std::string_view path, const std::type_info& type)>;

    std::string Path; // for the messages
    AssetFinder FindAsset;
    /// Each names file and field: "ui/UISpin: UISpin/holder: Blinker: m_speed: ...". What is right is read all the same.
    BXList<std::string> Mistakes;
};

/// None for a text that is no JSON.
base::Ref<SceneObject> ReadTemplate(std::string_view text, DesignFile& file);
BXList<base::Ref<SceneObject>> ReadScene(std::string_view text, DesignFile& file);
/// None also when there is no such class.
base::Ref<Object> ReadDataAsset(std::string_view text, DesignFile& file);

/// The mistakes in all design files of a folder and the folders in it. Other JSON files are left alone.
BXList<std::string> CheckDesignFiles(const std::filesystem::path& folder, const DesignFile::AssetFinder& findAsset);

}
