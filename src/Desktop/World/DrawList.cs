using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>A part of a mesh that is drawn with one call of OpenGL.</summary>
/// <param name="Features">What the shaders must do.</param>
/// <param name="FirstBoneColumn">Where the matrices of its bones begin in <see cref="DrawList.BoneColumns"/>.</param>
/// <param name="FigureSize">Length from corner to corner of a figure's bounding box, in metres. 0 for scenery.</param>
/// <param name="Dye">The player's colours for the clothes of a hero, or null.</param>
internal readonly record struct MeshDraw(
    Geometry Geometry,
    Material Material,
    MeshFeatures Features,
    int FirstBoneColumn,
    float FigureSize,
    Dye? Dye
);

/// <summary>Which objects a camera draws. See <see cref="Camera.LiveRange"/>.</summary>
internal enum DrawnObjects
{
    All,

    /// <summary>All objects, but of the figures in front only their shadows.</summary>
    Background,

    FiguresInFront,
}

/// <summary>
/// Decides what a camera draws: leaves out what is not visible, chooses simpler meshes for distant objects, and puts
/// everything into the best order.
/// </summary>
/// <param name="isSoftware">True if there is no graphics card, so that each triangle takes much longer.</param>
internal sealed class DrawList(bool isSoftware)
{
    /// <summary>
    /// Number of figures from which on they are drawn more coarsely. Each part of a hero, such as the hair, counts as
    /// one.
    /// </summary>
    private const float CrowdSize = 20;

    private const float MaxCrowding = 2.5f;

    /// <summary>How far below the ground a shadow can be visible, in metres.</summary>
    private const float MaxShadowDrop = 1;

    /// <summary>
    /// Smaller scenery never becomes transparent in a fight, because it hides nobody. This also keeps weapons visible.
    /// Length from corner to corner in metres.
    /// </summary>
    private const float MinHidingSize = 2.2f;

    /// <summary>
    /// Larger figures, such as golems, become transparent in front of the subject. Nobody overlooks them even then.
    /// Length from corner to corner in metres.
    /// </summary>
    private const float GiantSize = 3.8f;

    /// <summary>Parts of heroes have at most this many triangles. Nearly all monsters have more.</summary>
    private const int MaxTrianglesOfHeroPart = 1100;

    private const MeshFeatures HidingFigure = MeshFeatures.HidesSubject | MeshFeatures.Skinned;

    /// <summary>For meshes without a material.</summary>
    private readonly Material defaultMaterial = new();

    private readonly byte[] vertexScratch = new byte[Geometry.MaxVertices];
    private readonly List<Vector4> boneColumns = new(8192);
    private readonly SortedDraws solid = new();
    private readonly SortedDraws transparent = new();
    private readonly List<MeshDraw> shadowCasters = new(512);
    private readonly List<MeshDraw> veils = [];

    // Values for the camera that is being drawn.
    private QualityProfile quality = QualityProfile.Of(0);
    private ViewFrustum view;
    private ViewFrustum sunView;
    private Vector3 eye;
    private int pictureRows;

    /// <summary>Height of what the camera sees at a distance of one metre, in metres.</summary>
    private float viewHeightAtOneMetre;

    /// <summary>How the sunlight moves while it gets one metre lower.</summary>
    private Vector3 lightPerMetreDown;

    /// <summary>The space in which objects may hide the subject. See <see cref="Camera.Subject"/>.</summary>
    private ViewFrustum? spaceBeforeSubject;

    private SceneObject? subject;
    private List<SceneObject> seeThroughObjects = [];
    private bool seesThroughFigures;

    /// <summary>True while the list collects an object of which only the shadow is drawn.</summary>
    private bool isOnlyShadowDrawn;

    /// <summary>
    /// Factor by which meshes may be simplified more than usual, because there are many figures. At least 1, and always
    /// 1 with a graphics card.
    /// </summary>
    public float Crowding { get; private set; } = 1;

    /// <summary>Opaque meshes, the closest first. What they hide is then not drawn at all.</summary>
    public ReadOnlySpan<MeshDraw> Solid => solid.Draws;

    /// <summary>Transparent meshes, the most distant first.</summary>
    public ReadOnlySpan<MeshDraw> Transparent => transparent.Draws;

    /// <summary>
    /// Figures in front of the subject that become transparent. The subject is drawn over them. They are drawn again
    /// over the subject, nearly invisibly, because they would otherwise seem to be behind it.
    /// </summary>
    public ReadOnlySpan<MeshDraw> Veils => CollectionsMarshal.AsSpan(veils);

    public ReadOnlySpan<MeshDraw> ShadowCasters => CollectionsMarshal.AsSpan(shadowCasters);

    /// <summary>
    /// The matrices of all bones, which convert positions of a mesh into those of the world. Each has three columns.
    /// Each mesh begins at a multiple of <see cref="BoneBuffer.Alignment"/>.
    /// </summary>
    public ReadOnlySpan<Vector4> BoneColumns => CollectionsMarshal.AsSpan(boneColumns);

    /// <summary>Replaces the content of the list by what a camera draws.</summary>
    /// <param name="scene">The values of the camera. They must be up to date.</param>
    /// <param name="rows">Height of the camera's picture in pixels.</param>
    public void Collect(Camera camera, SceneUniforms scene, QualityProfile profile, int rows, DrawnObjects drawnObjects)
    {
        ReadCamera(camera, scene, profile, rows);
        boneColumns.Clear();
        solid.Clear();
        transparent.Clear();
        shadowCasters.Clear();
        veils.Clear();
        foreach (var renderer in ComponentRegistry<Renderer>.Shown)
        {
            if (renderer.Mesh.OrNull() is not { } mesh || !camera.Sees(renderer.Owner.Layer))
                continue;
            if (renderer.IsDetail && quality.DetailRange <= 0)
                continue;

            bool isFigureInFront =
                renderer is SkinnedMeshRenderer && Vector3.Distance(renderer.Owner.Position, eye) < camera.LiveRange;
            if (drawnObjects == DrawnObjects.FiguresInFront && !isFigureInFront)
                continue;
            isOnlyShadowDrawn = drawnObjects == DrawnObjects.Background && isFigureInFront;
            if (renderer is SkinnedMeshRenderer figure && mesh.BindPoses.Length > 0)
                AddFigure(figure, mesh);
            else
                AddRigidMesh(renderer, mesh);
        }

        solid.Sort();
        transparent.Sort();
    }

    /// <summary>Stores everything about the camera that is needed to decide what it draws.</summary>
    private void ReadCamera(Camera camera, SceneUniforms scene, QualityProfile profile, int rows)
    {
        quality = profile;
        view = scene.View;
        sunView = new ViewFrustum(scene.ShadowMatrix);
        eye = scene.Eye;
        pictureRows = rows;
        viewHeightAtOneMetre = camera.HalfSizeAtOneMetre.Y * 2;
        lightPerMetreDown = -scene.ToSun / MathF.Max(scene.ToSun.Y, 0.05f);
        spaceBeforeSubject = scene.SpaceBeforeSubject;
        subject = camera.Subject.OrNull();
        seesThroughFigures = camera.SeesThroughFigures;
        seeThroughObjects = camera.SeeThroughObjects;
        Crowding =
            isSoftware && profile.SimplifiesCrowds ? Math.Clamp(CountFigures(camera) / CrowdSize, 1, MaxCrowding) : 1;
    }

    private static int CountFigures(Camera camera)
    {
        int count = 0;
        foreach (var renderer in ComponentRegistry<Renderer>.Shown)
        {
            if (renderer is SkinnedMeshRenderer && camera.Sees(renderer.Owner.Layer))
                count++;
        }

        return count;
    }

    /// <summary>Returns how much a matrix enlarges a mesh, in the direction in which it does so most.</summary>
    private static float LargestScale(in Matrix4x4 matrix)
    {
        float largestSquare = MathF.Max(matrix.Y.LengthSquared(), matrix.Z.LengthSquared());
        return MathF.Sqrt(MathF.Max(matrix.X.LengthSquared(), largestSquare));
    }

    /// <summary>Adds a mesh without bones, such as a house, if it or its shadow is visible.</summary>
    private void AddRigidMesh(Renderer renderer, Mesh mesh)
    {
        ref readonly var matrix = ref renderer.Owner.WorldMatrix;
        if (!IsWorthDrawing(renderer, mesh.Bounds.Transformed(matrix)))
            return;

        bool isMirrored = matrix.GetDeterminant() < 0;
        var draw = new MeshDraw
        {
            FirstBoneColumn = BeginBoneColumns(),
            Features = isMirrored ? MeshFeatures.Mirrored : MeshFeatures.None,
        };
        AddBoneColumns(matrix);
        float scale = LargestScale(matrix);
        foreach (var chunk in mesh.Chunks)
        {
            // Trees and flags move in the wind, so their bounds are a little larger.
            const float windMargin = 0.2f;
            var bounds = chunk.Bounds.Transformed(matrix).Grown(windMargin);
            AddChunk(renderer, mesh, chunk, draw, bounds, distance: bounds.DistanceTo(eye), scale);
        }
    }

    /// <summary>Adds a figure or a part of one, if it or its shadow is visible.</summary>
    private void AddFigure(SkinnedMeshRenderer figure, Mesh mesh)
    {
        int firstBoneColumn = BeginBoneColumns();
        var root = figure.RootBone.OrNull() ?? figure.Owner;
        bool hasOwnBounds = figure.LocalBounds.Size != Vector3.Zero;
        var bounds = hasOwnBounds ? figure.LocalBounds.Transformed(root.WorldMatrix) : Box3.Empty;
        float scale = 0;
        for (int bone = 0; bone < mesh.BindPoses.Length; bone++)
        {
            var matrix = figure.MatrixOf(bone);
            bounds = bounds.Including(mesh.Bounds.Transformed(matrix));
            scale = MathF.Max(scale, LargestScale(matrix));
            AddBoneColumns(matrix);
        }

        if (!IsWorthDrawing(figure, bounds))
        {
            // Removes the columns of this figure again.
            CollectionsMarshal.SetCount(boneColumns, firstBoneColumn);
            return;
        }

        var draw = new MeshDraw
        {
            Features = mesh.BlendsManyBones ? MeshFeatures.Skinned | MeshFeatures.FourBones : MeshFeatures.Skinned,
            FirstBoneColumn = firstBoneColumn,
            FigureSize = mesh.Bounds.Size.Length() * scale,
            Dye = figure.Dye,
        };
        float distance = Vector3.Distance(bounds.Centre, eye);
        foreach (var chunk in mesh.Chunks)
            AddChunk(figure, mesh, chunk, draw, bounds, distance, scale);
    }

    /// <summary>Returns true if an object or its shadow may be visible.</summary>
    private bool IsWorthDrawing(Renderer renderer, in Box3 bounds) =>
        view.Intersects(bounds) || HasVisibleShadow(renderer, bounds);

    /// <summary>
    /// Returns true if the camera may see the shadow of an object. Most objects that the sun sees have shadows outside
    /// the camera's picture, because the sun sees a much larger area.
    /// </summary>
    private bool HasVisibleShadow(Renderer renderer, in Box3 bounds)
    {
        if (quality.ShadowSize <= 0 || !renderer.CastsShadow || !sunView.Intersects(bounds))
            return false;
        float maxDrop = bounds.Max.Y - MathF.Min(bounds.Min.Y, 0) + MaxShadowDrop;
        return view.Intersects(bounds, movement: lightPerMetreDown * maxDrop);
    }

    /// <summary>
    /// Returns true if an object is in front of the camera's subject and must become transparent there.
    /// </summary>
    private bool HidesSubject(Renderer renderer, in Box3 bounds, in MeshDraw draw)
    {
        if (spaceBeforeSubject is not { } space || renderer.IsDetail || !space.Intersects(bounds))
            return false;
        if (renderer.Owner.IsInside(subject!))
            return false;
        if (renderer is SkinnedMeshRenderer)
            return seesThroughFigures || draw.FigureSize > GiantSize || IsSeeThroughObject(renderer);

        // The bounds of the ground contain everything on it, so the triangles of scenery are tested, too.
        bool isLargeEnough = seesThroughFigures || bounds.Size.Length() > MinHidingSize;
        return isLargeEnough && space.Intersects(draw.Geometry, renderer.Owner.WorldMatrix, vertexScratch);
    }

    private bool IsSeeThroughObject(Renderer renderer)
    {
        foreach (var seeThroughObject in seeThroughObjects)
        {
            if (renderer.Owner.IsInside(seeThroughObject))
                return true;
        }

        return false;
    }

    /// <summary>Returns the index at which the bones of the next mesh begin.</summary>
    private int BeginBoneColumns()
    {
        const int alignment = BoneBuffer.Alignment;
        int firstColumn = (boneColumns.Count + alignment - 1) / alignment * alignment;
        CollectionsMarshal.SetCount(boneColumns, firstColumn);
        return firstColumn;
    }

    private void AddBoneColumns(in Matrix4x4 matrix)
    {
        var columns = Matrix4x4.Transpose(matrix);
        boneColumns.AddRange(columns.X, columns.Y, columns.Z);
    }

    /// <summary>Adds a part of a mesh, and its shadow.</summary>
    /// <param name="draw">What all parts of the mesh have in common.</param>
    /// <param name="distance">Distance to the camera in metres.</param>
    /// <param name="scale">How much larger the mesh is in the world than in its file.</param>
    private void AddChunk(
        Renderer renderer,
        Mesh mesh,
        MeshChunk chunk,
        in MeshDraw draw,
        in Box3 bounds,
        float distance,
        float scale
    )
    {
        if (renderer.IsDetail && distance > quality.DetailRange)
            return;

        var material = MaterialOf(renderer, chunk);
        float metresPerPixel = viewHeightAtOneMetre * distance / pictureRows;
        float maxError = quality.PixelError * metresPerPixel * ExtraErrorOf(renderer, material);
        bool isOpaque = material is { Shading: Shading.Lit, Dissolved: < 0.5f };
        if (isOpaque && HasVisibleShadow(renderer, bounds))
            AddShadowCaster(renderer, chunk, draw, material, maxError, scale);
        if (isOnlyShadowDrawn || !view.Intersects(bounds))
            return;

        var visibleDraw = draw with { Geometry = chunk.Within(maxError / scale) };
        if (HidesSubject(renderer, bounds, visibleDraw))
            visibleDraw = visibleDraw with { Features = visibleDraw.Features | MeshFeatures.HidesSubject };

        // Opaque objects are sorted by their middle. The ground and hills surround the camera, so their distance is 0,
        // but most objects are in front of them.
        float distanceToMiddle = Vector3.Distance(bounds.Centre, eye);
        Add(visibleDraw, material, distance, distanceToMiddle);

        // Materials beyond those of the mesh are overlays, which must be drawn after the mesh. Opaque ones count as a
        // little further away for that, and transparent ones as nearer, because those are drawn in the opposite order.
        const float smallDistance = 1e-3f;
        for (int i = Math.Max(mesh.Materials.Length, 1); i < renderer.Materials.Length; i++)
        {
            if (renderer.Materials[i].OrNull() is not { } overlay)
                continue;
            float offset = overlay.Shading == Shading.Lit ? i * smallDistance : -i * smallDistance;
            Add(visibleDraw, overlay, distance + offset, distanceToMiddle + offset);
        }
    }

    private Material MaterialOf(Renderer renderer, MeshChunk chunk)
    {
        var materials = renderer.Materials;
        if (materials.Length == 0)
            return defaultMaterial;
        return materials[Math.Min(chunk.MaterialSlot, materials.Length - 1)].OrNull() ?? defaultMaterial;
    }

    /// <summary>Returns how much more than usual an object may be simplified. 1 means not more.</summary>
    private float ExtraErrorOf(Renderer renderer, Material material)
    {
        // Simplified grass is thinner, which players notice less than a wrong outline.
        if (renderer is not SkinnedMeshRenderer)
            return renderer.IsDetail ? 1.5f : 1;
        bool isSubject = subject != null && renderer.Owner.IsInside(subject);
        if (isSubject)
            return 1;
        return material.Dissolved > 0 ? Crowding * Crowding : Crowding;
    }

    /// <summary>Adds a part of a mesh to the objects that are drawn into the shadow map.</summary>
    private void AddShadowCaster(
        Renderer renderer,
        MeshChunk chunk,
        in MeshDraw draw,
        Material material,
        float maxError,
        float scale
    )
    {
        // Shadows can be simpler than the visible mesh, except for parts of heroes. A simplified cape could be in front
        // of the visible one and make it black.
        const int indicesPerTriangle = 3;
        int triangleCount = chunk.Levels[0].Indices.Length / indicesPerTriangle;
        bool isHeroPart = renderer is SkinnedMeshRenderer && triangleCount <= MaxTrianglesOfHeroPart;
        float maxShadowError = isHeroPart ? maxError : MathF.Max(maxError, quality.ShadowError * Crowding);
        shadowCasters.Add(
            draw with
            {
                Geometry = chunk.Within(maxShadowError / scale),
                Material = material,
                Features = draw.Features | MeshFeatures.Depth,
            }
        );
    }

    /// <summary>Adds a part of a mesh with one of its materials to the right list.</summary>
    /// <param name="distance">Distance for the order of transparent meshes.</param>
    /// <param name="distanceToMiddle">Distance for the order of opaque meshes.</param>
    private void Add(in MeshDraw draw, Material material, float distance, float distanceToMiddle)
    {
        if (material.Dissolved >= 1)
            return;

        var features = FeaturesOf(draw, material);
        var finishedDraw = draw with { Material = material, Features = features };
        bool isTransparent = (features & MeshFeatures.Unlit) != 0;
        if (isTransparent)
        {
            transparent.Add(finishedDraw, order: -distance);
            return;
        }

        // Figures come first. They hide the ground behind them, and use the same program. PERF: Without a graphics card
        // they come last. This thread needs most of its time for them, and other threads already paint the ground
        // meanwhile.
        bool isFigure = (features & MeshFeatures.Skinned) != 0;
        float figureOffset = isSoftware ? 1000 : -1000;
        solid.Add(finishedDraw, order: isFigure ? distanceToMiddle + figureOffset : distanceToMiddle);

        bool needsVeil = !seesThroughFigures && (features & HidingFigure) == HidingFigure;
        if (needsVeil)
            veils.Add(finishedDraw with { Features = features | MeshFeatures.Veil });
    }

    /// <summary>Returns what the shaders must do for a mesh with a material.</summary>
    private MeshFeatures FeaturesOf(in MeshDraw draw, Material material)
    {
        var features = draw.Features;
        bool isLit = material.Shading is not (Shading.Blend or Shading.Additive);
        bool isFigure = (features & MeshFeatures.Skinned) != 0;
        if (!isLit)
            features |= MeshFeatures.Unlit;
        if (material.Shading == Shading.Grey)
            features |= MeshFeatures.Grey;
        if (material.Dissolved > 0)
            features |= MeshFeatures.Dissolve;
        if (material.Texture.Exists())
            features |= MeshFeatures.Textured;
        else if (isLit && !isFigure && quality.Grain && material[MaterialProperty.Grain] > 0)
            features |= MeshFeatures.Grainy;
        return features;
    }

    /// <summary>A list of draws that can be sorted by a number.</summary>
    private sealed class SortedDraws
    {
        private readonly List<MeshDraw> draws = new(1024);
        private readonly List<float> orders = new(1024);

        public Span<MeshDraw> Draws => CollectionsMarshal.AsSpan(draws);

        /// <param name="order">Draws with smaller numbers come first.</param>
        public void Add(in MeshDraw draw, float order)
        {
            draws.Add(draw);
            orders.Add(order);
        }

        public void Sort() => CollectionsMarshal.AsSpan(orders).Sort(Draws);

        public void Clear()
        {
            draws.Clear();
            orders.Clear();
        }
    }
}
