using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// One call to the graphics card: triangles, their look, where their bones begin in the list's columns, and how large
/// the whole is.
/// </summary>
internal readonly record struct MeshDraw(
    Geometry Geometry,
    Material Material,
    MeshFeatures Features,
    int FirstColumn,
    float Metres,
    Dye? Dye
);

/// <summary>Which part of a camera's view is drawn; see <see cref="Camera.LiveRange"/>.</summary>
internal enum Subjects
{
    All,

    /// <summary>Of the figures in front only their shadows.</summary>
    Background,
    FiguresInFront,
}

/// <summary>
/// What one camera and its sun have to draw: culled by chunk, simplified by distance, and in the best order.
/// </summary>
/// <param name="isSoftware">No graphics card is there, so triangles are dear.</param>
internal sealed class DrawList(bool isSoftware)
{
    /// <summary>
    /// From so many figures on, the parts of heroes counted apart, each is looked at less and drawn more coarsely.
    /// </summary>
    private const float CrowdBegins = 20;

    private const float ThickestCrowd = 2.5f;

    /// <summary>How far below the ground a shadow may still land, in metres.</summary>
    private const float ShadowDrop = 1;

    /// <summary>What measures less hides nobody. Weapons do too, and theirs are to be seen.</summary>
    private const float LeastInTheWay = 2.2f;

    /// <summary>
    /// From corner to corner. Who measures more, as golems do, can be seen through a little, and nobody overlooks him.
    /// </summary>
    private const float Giant = 3.8f;

    /// <summary>Triangles. No part of a hero has more, while nearly all monsters, who come in crowds, do.</summary>
    private const int MostOfAPart = 1100;

    private const MeshFeatures VeiledBy = MeshFeatures.Parted | MeshFeatures.Skinned;

    private readonly Material plain = new();
    private readonly byte[] cornersOutside = new byte[Geometry.MaxVertices];
    private readonly List<Vector4> columns = new(8192);
    private readonly SortedDraws solid = new();
    private readonly SortedDraws seeThrough = new();
    private readonly List<MeshDraw> casters = new(512);
    private readonly List<MeshDraw> veils = [];
    private QualityProfile quality = QualityProfile.Of(0);
    private ViewFrustum sight;
    private ViewFrustum sunSight;
    private Vector3 eye;

    /// <summary>Where things are seen through; see <see cref="Camera.Subject"/>.</summary>
    private ViewFrustum? beforeSubject;

    private SceneObject? subject;
    private List<SceneObject> company = [];
    private bool partsFigures;

    /// <summary>The way of the sunlight while it falls by one metre.</summary>
    private Vector3 shadowFall;

    /// <summary>The height of the picture, in metres, at a distance of one metre.</summary>
    private float opening;

    private int rows;

    private bool shadowOnly;

    /// <summary>
    /// From 1 on: so many times further than usual figures and shadows may stray from their originals. Always 1 with a
    /// graphics card.
    /// </summary>
    public float Crowding { get; private set; } = 1;

    /// <summary>The nearest first, which spares the pixels that they hide.</summary>
    public ReadOnlySpan<MeshDraw> Solid => solid.Draws;

    /// <summary>The furthest first.</summary>
    public ReadOnlySpan<MeshDraw> SeeThrough => seeThrough.Draws;

    /// <summary>Giants and company before the subject, who would else seem to be behind it.</summary>
    public ReadOnlySpan<MeshDraw> Veils => CollectionsMarshal.AsSpan(veils);

    public ReadOnlySpan<MeshDraw> Casters => CollectionsMarshal.AsSpan(casters);

    /// <summary>
    /// Three a bone, from the mesh's space to the world. Each draw's begin where <see cref="BoneBuffer"/> can bind
    /// them.
    /// </summary>
    public ReadOnlySpan<Vector4> Columns => CollectionsMarshal.AsSpan(columns);

    public void Gather(Camera camera, SceneUniforms scene, QualityProfile profile, int pictureRows, Subjects subjects)
    {
        (quality, sight, sunSight, eye) = (profile, scene.Sight, new ViewFrustum(scene.ShadowMatrix), scene.Eye);
        (beforeSubject, subject, partsFigures) = (
            scene.BeforeSubject,
            camera.Subject.OrNull(),
            camera.SeesThroughFigures
        );
        company = camera.SeeThroughObjects;
        (opening, rows) = (camera.HalfSizeAtOneMetre.Y * 2, pictureRows);
        Crowding =
            isSoftware && profile.SparesCrowds ? Math.Clamp(FiguresBefore(camera) / CrowdBegins, 1, ThickestCrowd) : 1;
        shadowFall = -scene.ToSun / MathF.Max(scene.ToSun.Y, 0.05f);
        columns.Clear();
        solid.Clear();
        seeThrough.Clear();
        casters.Clear();
        veils.Clear();
        foreach (var renderer in ComponentRegistry<Renderer>.Shown)
        {
            if (
                renderer.Mesh.OrNull() is not { } mesh
                || !camera.Sees(renderer.Owner.Layer)
                || renderer.IsDetail && quality.DetailRange <= 0
            )
            {
                continue;
            }
            bool inFront =
                renderer is SkinnedMeshRenderer && Vector3.Distance(renderer.Owner.Position, eye) < camera.LiveRange;
            if (subjects == Subjects.FiguresInFront && !inFront)
                continue;
            shadowOnly = subjects == Subjects.Background && inFront;
            if (renderer is SkinnedMeshRenderer skin && mesh.BindPoses.Length > 0)
                AddSkin(skin, mesh);
            else
                AddRigid(renderer, mesh);
        }

        solid.Sort();
        seeThrough.Sort();
    }

    private static int FiguresBefore(Camera camera)
    {
        int count = 0;
        foreach (var renderer in ComponentRegistry<Renderer>.Shown)
            count += renderer is SkinnedMeshRenderer && camera.Sees(renderer.Owner.Layer) ? 1 : 0;
        return count;
    }

    private static float LargestScale(in Matrix4x4 matrix) =>
        MathF.Sqrt(MathF.Max(matrix.X.LengthSquared(), MathF.Max(matrix.Y.LengthSquared(), matrix.Z.LengthSquared())));

    private void AddRigid(Renderer renderer, Mesh mesh)
    {
        ref readonly var matrix = ref renderer.Owner.WorldMatrix;
        var whole = mesh.Bounds.Transformed(matrix);
        if (!Matters(renderer, whole))
            return;
        var placed = new MeshDraw { FirstColumn = BeginColumns() };
        if (matrix.GetDeterminant() < 0)
            placed = placed with { Features = MeshFeatures.Mirrored };
        AddColumns(matrix);
        foreach (var chunk in mesh.Chunks)
        {
            // The margin is for what sways.
            var bounds = chunk.Bounds.Transformed(matrix).Grown(0.2f);
            AddChunk(renderer, mesh, chunk, placed, bounds, bounds.DistanceTo(eye), LargestScale(matrix));
        }
    }

    private void AddSkin(SkinnedMeshRenderer skin, Mesh mesh)
    {
        var features = MeshFeatures.Skinned | (mesh.BlendsManyBones ? MeshFeatures.FourBones : 0);
        var placed = new MeshDraw
        {
            Features = features,
            FirstColumn = BeginColumns(),
            Dye = skin.Dye,
        };
        var root = skin.RootBone.OrNull() ?? skin.Owner;
        var bounds =
            skin.LocalBounds.Size == Vector3.Zero ? Box3.Empty : skin.LocalBounds.Transformed(root.WorldMatrix);
        float scale = 0;
        for (int bone = 0; bone < mesh.BindPoses.Length; bone++)
        {
            var matrix = skin.MatrixOf(bone);
            bounds = bounds.Including(mesh.Bounds.Transformed(matrix));
            scale = MathF.Max(scale, LargestScale(matrix));
            AddColumns(matrix);
        }

        if (!Matters(skin, bounds))
        {
            CollectionsMarshal.SetCount(columns, placed.FirstColumn);
            return;
        }

        placed = placed with { Metres = mesh.Bounds.Size.Length() * scale };
        foreach (var chunk in mesh.Chunks)
            AddChunk(skin, mesh, chunk, placed, bounds, Vector3.Distance(bounds.Centre, eye), scale);
    }

    private bool Matters(Renderer renderer, in Box3 bounds) =>
        (sight.Reaches(bounds) || Casts(renderer, bounds))
        && bounds.Size.Length() >= renderer.SmallestShare * opening * Vector3.Distance(bounds.Centre, eye);

    // The sun's square is far wider than the picture's foreground, so much that stands in it throws its shadow out of
    // sight.
    private bool Casts(Renderer renderer, in Box3 bounds) =>
        quality.ShadowSize > 0
        && renderer.CastsShadow
        && sunSight.Reaches(bounds)
        && sight.Reaches(bounds, shadowFall * (bounds.Max.Y - MathF.Min(bounds.Min.Y, 0) + ShadowDrop));

    // The ground's box holds all that stands on it, so scenery is asked triangle by triangle.
    private bool IsInTheWay(Renderer renderer, in Box3 bounds, in MeshDraw seen) =>
        beforeSubject is { } before
        && !renderer.IsDetail
        && before.Reaches(bounds)
        && !renderer.Owner.IsInside(subject!)
        && (
            renderer is SkinnedMeshRenderer
                ? partsFigures || seen.Metres > Giant || IsCompany(renderer)
                : (partsFigures || bounds.Size.Length() > LeastInTheWay)
                    && before.Reaches(seen.Geometry, renderer.Owner.WorldMatrix, cornersOutside)
        );

    private bool IsCompany(Renderer renderer)
    {
        foreach (var mate in company)
        {
            if (renderer.Owner.IsInside(mate))
                return true;
        }

        return false;
    }

    private int BeginColumns()
    {
        int first = (columns.Count + BoneBuffer.Step - 1) / BoneBuffer.Step * BoneBuffer.Step;
        CollectionsMarshal.SetCount(columns, first);
        return first;
    }

    private void AddColumns(in Matrix4x4 matrix)
    {
        var turned = Matrix4x4.Transpose(matrix);
        columns.AddRange(turned.X, turned.Y, turned.Z);
    }

    private void AddChunk(
        Renderer renderer,
        Mesh mesh,
        MeshChunk chunk,
        in MeshDraw placed,
        in Box3 bounds,
        float distance,
        float scale
    )
    {
        if (renderer.IsDetail && distance > quality.DetailRange)
            return;
        var materials = renderer.Materials;
        var material =
            materials.Length == 0
                ? plain
                : materials[Math.Min(chunk.MaterialSlot, materials.Length - 1)].OrNull() ?? plain;

        // Simplifying thins grass out, which is far less noticed than a lost outline.
        float stray = renderer is not SkinnedMeshRenderer
            ? renderer.IsDetail
                ? 1.5f
                : 1
            : subject != null && renderer.Owner.IsInside(subject)
                ? 1
                : material.Dissolved > 0
                    ? Crowding * Crowding
                    : Crowding;
        float error = quality.PixelError * opening * distance / rows * stray;
        if (material is { Shading: Shading.Lit, Dissolved: < 0.5f } && Casts(renderer, bounds))
        {
            // Of a hero, a coarser cape or robe that swings would lie before the one that is seen, and blacken it.
            bool isPart = renderer is SkinnedMeshRenderer && chunk.Levels[0].Indices.Length <= MostOfAPart * 3;
            var geometry = chunk.Within((isPart ? error : MathF.Max(error, quality.ShadowError * Crowding)) / scale);
            casters.Add(
                placed with
                {
                    Geometry = geometry,
                    Material = material,
                    Features = placed.Features | MeshFeatures.Depth,
                }
            );
        }

        if (shadowOnly || !sight.Reaches(bounds))
            return;
        var seen = placed with { Geometry = chunk.Within(error / scale) };
        if (IsInTheWay(renderer, bounds, seen))
            seen = seen with { Features = seen.Features | MeshFeatures.Parted };

        // The boxes of ground and hills reach round the eye, and yet most things stand before them.
        float middle = Vector3.Distance(bounds.Centre, eye);
        Add(seen, material, distance, middle);
        for (int extra = Math.Max(mesh.Materials.Length, 1); extra < materials.Length; extra++)
        {
            if (materials[extra].OrNull() is not { } overlay)
                continue;
            float step = extra * (overlay.Shading == Shading.Lit ? 1e-3f : -1e-3f);
            Add(seen, overlay, distance + step, middle + step);
        }
    }

    private void Add(in MeshDraw placed, Material material, float distance, float middle)
    {
        float dissolved = material.Dissolved;
        if (dissolved >= 1)
            return;
        bool lit = material.Shading is not (Shading.Blend or Shading.Additive);
        bool grainy =
            lit
            && quality.Grain
            && (placed.Features & MeshFeatures.Skinned) == 0
            && material[MaterialProperty.Grain] > 0;
        var features =
            placed.Features
            | (lit ? 0 : MeshFeatures.Unlit)
            | (material.Shading == Shading.Grey ? MeshFeatures.Grey : 0)
            | (dissolved > 0 ? MeshFeatures.Dissolve : 0)
            | (
                material.Texture.Exists() ? MeshFeatures.Textured
                : grainy ? MeshFeatures.Grainy
                : 0
            );

        // Figures stand in front of the ground that they are further away than, and one program draws them all.
        // PERF: without a graphics card they come last instead: they cost this thread most, and the ground is painted
        // meanwhile.
        float order =
            !lit ? -distance
            : (features & MeshFeatures.Skinned) != 0 ? middle + (isSoftware ? 1000 : -1000)
            : middle;
        (lit ? solid : seeThrough).Add(placed with { Material = material, Features = features }, order);
        if (lit && !partsFigures && (features & VeiledBy) == VeiledBy)
            veils.Add(placed with { Material = material, Features = features | MeshFeatures.Veil });
    }

    private sealed class SortedDraws
    {
        private readonly List<MeshDraw> draws = new(1024);
        private readonly List<float> keys = new(1024);

        public Span<MeshDraw> Draws => CollectionsMarshal.AsSpan(draws);

        public void Add(in MeshDraw draw, float key)
        {
            draws.Add(draw);
            keys.Add(key);
        }

        public void Sort() => CollectionsMarshal.AsSpan(keys).Sort(Draws);

        public void Clear()
        {
            draws.Clear();
            keys.Clear();
        }
    }
}
