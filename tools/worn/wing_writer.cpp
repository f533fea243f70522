/*
 * Turns a WingSource into one run of bytes: signature and version, then nodes, images, materials,
 * pieces and channels. Each of these lists starts with a 32-bit count, and entries name one
 * another by position, so a reader must follow exactly this order.
 */
#include "tools/worn/wing_writer.h"

namespace ZoMobile::Tools {

Bytes WingSource::File() const {
    ByteWriter out;
    auto count = [&](const auto& list) { out.Put(std::int32_t(list.size())); };
    auto put = [&](const auto& vector) {
        for (int i = 0; i < vector.length(); ++i) out.Put(vector[i]);
    };
    out.Append(AsBytes("ZOWG")).Put(version);
    count(nodes);
    for (const auto& [name, parent, place] : nodes) {
        out.Put(std::uint16_t(name.size())).Append(AsBytes(name)).Put(parent);
        put(place.position);
        // Spelled out so that the order x, y, z, w holds however the quaternion is stored.
        put(Vec4(place.rotation.x, place.rotation.y, place.rotation.z, place.rotation.w));
        put(place.scale);
    }
    count(images);
    for (const Bytes& image : images) count(image), out.Append(image);
    count(materials);
    for (const Material& material : materials) {
        out.Put(material.image).Put(std::uint8_t{1}).Put(0.4f).Put(std::uint8_t{1});
        put(material.color);
    }
    count(pieces);
    for (const auto& [node, material, mesh, bones] : pieces) {
        out.Put(node).Put(material);
        count(mesh.vertices);
        count(mesh.indices);
        // One count serves positions, normals and texture coordinates, so normals must have been
        // computed before, and the three lists must be equally long.
        for (std::size_t i = 0; i < mesh.vertices.size(); ++i)
            put(mesh.vertices[i]), put(mesh.normals[i]), put(mesh.uvs[i]);
        for (std::uint32_t index : mesh.indices) out.Put(index);
        count(bones);
        for (std::size_t i = 0; i < bones.size(); ++i) {
            out.Put(bones[i]);
            for (int column = 0; column < 4; ++column) put(mesh.bindPoses[i][column]);
        }
        for (const SkinWeights& skin : mesh.skin) {
            for (std::uint16_t bone : skin.bones) out.Put(bone);
            put(skin.weights);
        }
    }
    count(channels);
    for (const Channel& channel : channels) {
        out.Put(channel.node).Put(std::uint8_t(channel.path)).Put(std::uint8_t(channel.step));
        count(channel.times);
        for (float time : channel.times) out.Put(time);
        // No count precedes the values: there must be one for each time, with four numbers for a
        // rotation and three otherwise.
        for (Vec4 value : channel.values) channel.path == Channel::Rotation ? put(value) : put(Vec3(value));
    }
    return out.Release();
}

}  // namespace ZoMobile::Tools
