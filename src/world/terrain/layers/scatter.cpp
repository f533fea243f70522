/*
 * Draws one mesh per lod again and again over the cells of a terrain grid, wherever a table of
 * bytes allows it. Create checks its inputs and makes a holder object with a renderer for each
 * lod, all sharing one material; the owner then supplies meshes and ranges. Draw walks the cells
 * near the origin, picks a lod by distance, drops what the camera can't see and adds one instance
 * for each cell left.
 */
#include "world/terrain/layers/scatter.h"

#include "base/numbers.h"

namespace ZoMobile {

std::unique_ptr<ZoTerrainScatter> ZoTerrainScatter::Create(Grid grid, int layer, Ref<DataAsset> table,
                                                           const Shader* shader, const std::string& name,
                                                           std::uint8_t minimum, float headroom) {
    // The table must hold exactly one byte per cell: a grid of 64 needs 4096.
    if (!shader || !grid || !table || table->Data().size() != std::size_t(grid->Cells) * grid->Cells)
        return nullptr;
    std::unique_ptr<ZoTerrainScatter> scatter(new ZoTerrainScatter);
    const auto material = TerrainAssets::RuntimeMaterial(*shader, name);
    material->Set("_MapRect",
                  Vec4(grid->Corner.x, grid->Corner.z, 1 / (grid->CellSize * float(grid->Cells)), 0));
    material->Set("_CellSize", grid->CellSize);
    scatter->material_ = material;
    // The start values are kept so that SetLight always scales from them; repeated calls don't add
    // up.
    scatter->baseAmbient_ = material->Number("_Ambient");
    scatter->baseSun_ = material->Number("_Sun");
    scatter->grid_ = std::move(grid);
    scatter->table_ = std::move(table);
    scatter->minimum_ = minimum;
    scatter->headroom_ = headroom;
    scatter->holder_ = &SceneObject::Make(name);
    scatter->holder_->SetLayer(layer);
    for (auto& lod : scatter->lods_) {
        lod = &scatter->holder_->Add<InstancedRenderer>();
        lod->SetMaterial(material);
        lod->castsShadows = false;  // whether shadows fall on it is up to a keyword of its shader
    }
    return scatter;
}

ZoTerrainScatter::~ZoTerrainScatter() {
    // The holder is an object of its own in the scene and has to be removed with the scatter.
    if (holder_) holder_->Destroy();
}

void ZoTerrainScatter::SetLight(float ambient, float sun) {
    material_->Set("_Ambient", baseAmbient_ * ambient);
    material_->Set("_Sun", baseSun_ * sun);
}

void ZoTerrainScatter::SetFloor(const Ref<Texture>& floor) {
    material_->Set("_FloorMap", floor);
    material_->Set("_FloorOn", floor ? 1.0f : 0.0f);
    // With a floor, the boxes tested against the camera are 8 higher.
    extraHeadroom_ = floor ? 8 : 0;
}

void ZoTerrainScatter::ClearLods() {
    for (int lod = 0; lod < Lods; ++lod) {
        SetLod(lod, nullptr, 0);
        SetShadows(lod, false);
    }
}

void ZoTerrainScatter::SetLod(int lod, Ref<Mesh> mesh, float range) {
    // Without a mesh the range is 0, and as no squared distance is below 0, Draw never picks that
    // lod.
    ranges_[lod] = mesh ? range : 0;
    lods_[lod]->mesh = std::move(mesh);
}

void ZoTerrainScatter::SetShadows(int lod, bool cast) { lods_[lod]->castsShadows = cast; }

void ZoTerrainScatter::Draw(Camera& camera, Vec3 origin) {
    if (OuterRange() <= 0) return;
    for (const auto& lod : lods_) lod->Begin(camera);
    const Frustum frustum = camera.Planes();
    const ZoTerrainGrid& grid = *grid_;
    // One cell more than the range, since the distance is measured to a cell's middle, not to its
    // edge.
    const float size = grid.CellSize, reach = OuterRange() + size;
    // Turns a distance from the grid's corner into a cell, held within the grid. For an origin far
    // outside, this leaves cells at the edge, which the distance check then drops.
    auto cellAt = [&](float metres) {
        return Clamp(RoundToInt(std::floor(metres / size)), 0, grid.Cells - 1);
    };
    const Vec3 from = origin - grid.Corner;
    const int firstColumn = cellAt(from.x - reach), lastColumn = cellAt(from.x + reach),
              lastRow = cellAt(from.z + reach);
    const std::uint8_t* table = table_->Data().data();
    for (int j = cellAt(from.z - reach); j <= lastRow; ++j)
        for (int i = firstColumn; i <= lastColumn; ++i) {
            if (table[i + grid.Cells * j] < minimum_) continue;
            const float x = grid.Corner.x + size * float(i), z = grid.Corner.z + size * float(j);
            // Squared, as are the ranges it is compared with, which saves a root per cell.
            const float dx = x + size / 2 - origin.x, dz = z + size / 2 - origin.z, away = dx * dx + dz * dz;
            // The first range that holds the cell wins, so ranges must grow with the lod. With 22,
            // 46 and 78, a cell 30 away has 900, which is not below 484 but is below 2116: lod 1.
            int lod = 0;
            while (lod < Lods && !(away < ranges_[lod] * ranges_[lod])) ++lod;
            if (lod == Lods) continue;
            // Heights belong to corners, so the last cell reads index Cells, one past its own, in
            // both directions.
            const float a = grid.At(i, j), b = grid.At(i + 1, j), c = grid.At(i, j + 1),
                        e = grid.At(i + 1, j + 1);
            const float low = std::min({a, b, c, e}),
                        top = std::max({a, b, c, e}) + headroom_ + extraHeadroom_;
            // The box is half a unit wider than the cell on each side, so that blades leaning over
            // the edge don't vanish with it.
            if (!frustum.Sees({{x + size / 2, (low + top) / 2, z + size / 2},
                               {(size + 1) / 2, (top - low) / 2, (size + 1) / 2}}))
                continue;
            // Corner heights are given relative to the lowest, so none is negative. The last
            // vector varies the patch between neighbours: cell (1, 0) gets 1 and 3, cell (0, 1)
            // gets 1 and 1.
            lods_[lod]->Add(
                {{x, low, z}, {a - low, b - low, c - low, e - low}, {(i + j) % 2, (j + 3 * i) % 4, 0, 0}});
        }
}

Ref<Mesh> ZoTerrainScatter::Patch(MeshData data, std::string name, float cellSize) {
    auto mesh = Mesh::Make(std::move(data));
    mesh->name = std::move(name);
    // Set by hand, as a vertex may hold a share of its height instead of its real place. It
    // reaches from -1 to 9 in height and 1 past the cell on each side.
    mesh->SetBox({{cellSize / 2, 4, cellSize / 2}, {(cellSize + 2) / 2, 5, (cellSize + 2) / 2}});
    return mesh;
}

}  // namespace ZoMobile
