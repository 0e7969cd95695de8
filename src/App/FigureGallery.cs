using System.Numerics;
using Orvane.Desktop;
using Orvane.Game;

namespace Orvane.App;

/// <summary>
/// Draws the figures of units, for those who model and animate them. Each figure gets three kinds of sheets: its looks
/// from all sides, its face, and its animation clips as rows of poses.
/// </summary>
internal sealed class FigureGallery(Client client, GameWindow window, SceneObject template, string folder)
{
    private const string UnitFolder = "Prefabs/Units/";
    private const string PartPrefix = "part_";
    private const int PosesPerClip = 7;
    private const int ClipsPerSheet = 10;

    // Clips are drawn with this look, because it has the longest capes and robes. They are the first to hide a leg or
    // to move through it.
    private const int LookInClips = 3;

    // Distance from the camera to the figures, in heights of the picture.
    private const float CameraDistance = 6;

    // Directions from which looks and faces are drawn, in degrees. 0 is the front.
    private static readonly float[] ViewAngles = [0, 40, 90, 180];

    /// <summary>Draws the figures that the options select. Returns the exit code of the program.</summary>
    public static int Draw(Options options, string folder)
    {
        using var client = new Client();
        client.Log.Written += Gallery.PrintProblem;
        ShippedContent.OpenBuiltIn();
        ShippedContent.OpenAll(options);
        Quality.Level = options.Quality ?? Quality.Names.Count - 1;
        using var window = new GameWindow("Orvane", hidden: true);
        new SceneObject("air").Add(new Atmosphere { SunBearing = -140, FogStart = 100 });

        var paths = Assets
            .OpenBundles.SelectMany(bundle => bundle.Contents)
            .Where(entry => entry.Kind == AssetKind.Layout)
            .Select(entry => entry.Path)
            .Where(path => path.StartsWith(UnitFolder, StringComparison.Ordinal) && path.Contains(options.Only))
            .ToList();
        foreach (string path in paths)
        {
            var template = Assets.Find<SceneObject>(path)!;
            string figureFolder = Path.Combine(folder, path[UnitFolder.Length..]);
            new FigureGallery(client, window, template, figureFolder).DrawSheets(options.Clips);
        }

        Console.WriteLine($"The sheets are in {folder}, their rows in a folder for each figure.");
        return 0;
    }

    /// <summary>
    /// Returns the times at which a clip is drawn. They divide the movement of the bones evenly, not the time, so that
    /// a quick attack gets as many poses as the slow movement back.
    /// </summary>
    private static IEnumerable<float> ChooseTimes(Model model, Clip clip)
    {
        // Includes the last step in spite of rounding errors.
        const float tolerance = 1.001f;

        var movementUntil = MeasureMovement(model, clip);
        int lastStep = movementUntil.Count - 1;
        for (int i = 0; i < PosesPerClip; i++)
        {
            float wantedMovement = movementUntil[lastStep] * tolerance * i / (PosesPerClip - 1);
            int step = movementUntil.FindLastIndex(movement => movement <= wantedMovement);
            yield return clip.Length * step / lastStep;
        }
    }

    /// <summary>
    /// Divides a clip into short steps. Returns for each how much the bones have turned since the start.
    /// </summary>
    private static List<float> MeasureMovement(Model model, Clip clip)
    {
        const int steps = 120;

        // Added to the movement of each step. Without it, all poses of a clip in which nothing moves would be the first
        // one.
        const float minMovement = 0.01f;

        var movementUntil = new List<float> { 0 };
        var pose = Array.ConvertAll(model.Nodes, node => node.Rest);
        clip.Sample(0, pose);
        for (int step = 1; step <= steps; step++)
        {
            LocalTransform[] previousPose = [.. pose];
            clip.Sample(clip.Length * step / steps, pose);
            float movement = pose.Zip(previousPose, GetAngle).Sum();
            movementUntil.Add(movementUntil[^1] + movement + minMovement);
        }

        return movementUntil;
    }

    /// <summary>
    /// Returns half of the angle between two rotations, in radians. Only the proportions matter here.
    /// </summary>
    private static float GetAngle(LocalTransform first, LocalTransform second) =>
        MathF.Acos(Math.Min(1, Math.Abs(Quaternion.Dot(first.Rotation, second.Rotation))));

    /// <summary>Draws all sheets of the figure.</summary>
    /// <param name="clipPrefixes">Only clips whose names begin with one of these texts are drawn.</param>
    private void DrawSheets(string[] clipPrefixes)
    {
        var model = template.Get<Animator>().OrNull()?.Model.OrNull();
        if (model == null)
            return;

        float height = MeasureHeight(model);
        DrawLooks(model, height);
        SaveSheet("face", columns: 1, width: 1600, height: 480, [DrawFaces(model, height)]);

        var clips = model.Clips.Where(clip =>
            clipPrefixes.Any(prefix => clip.Name.StartsWith(prefix, StringComparison.Ordinal))
        );
        foreach (var (index, clipsOfSheet) in clips.Chunk(ClipsPerSheet).Index())
        {
            var rows = clipsOfSheet.Select(clip => DrawClip(model, clip, height));
            SaveSheet($"clips_{index + 1}", columns: 2, width: 980, height: 190, rows);
        }
    }

    /// <summary>Returns the height that a picture of the figure must have in metres. Wide figures need more.</summary>
    private static float MeasureHeight(Model model)
    {
        const float heightPerWidth = 0.8f;

        var bounds = model
            .Meshes.Where(mesh => !mesh.Name.StartsWith("weapon", StringComparison.Ordinal))
            .Aggregate(Box3.Empty, (all, mesh) => all.Including(mesh.Bounds));
        return Math.Max(bounds.Max.Y, Math.Max(bounds.Size.X, bounds.Size.Z) * heightPerWidth);
    }

    /// <summary>Draws one row for each look of the figure. A figure without exchangeable gear has only one.</summary>
    private void DrawLooks(Model model, float height)
    {
        var standing = model.FindClip("ui") ?? model.FindClip("idle");
        List<string> rows = [];
        for (int look = 1; look == 1 || FindGear("weapon", look).Exists(); look++)
        {
            var figures = ViewAngles.Select(angle => CreateFigure(model, standing, time: 0, angle, look));
            rows.Add(DrawRow($"look_{look}", 1600, 560, metres: height * 1.3f, level: height * 0.55f, [.. figures]));
        }

        SaveSheet("looks", columns: 1, width: 1600, height: 560, rows);
    }

    private string DrawClip(Model model, Clip clip, float height)
    {
        const float viewAngle = -60;

        var figures = ChooseTimes(model, clip).Select(time => CreateFigure(model, clip, time, viewAngle, LookInClips));
        return DrawRow(clip.Name, 1960, 380, metres: height * 1.6f, level: height * 0.7f, [.. figures]);
    }

    private string DrawFaces(Model model, float height)
    {
        var figures = ViewAngles.Select(angle => CreateFigure(model, clip: null, time: 0, angle, look: 1)).ToArray();
        foreach (var figure in figures)
            figure.FindDescendant(PartPrefix + "helmet").OrNull()?.SetActive(false);

        float headLevel = figures[0].FindDescendant("head").OrNull()?.Position.Y ?? height * 0.8f;
        return DrawRow("face", 1600, 480, metres: height * 0.42f, level: headLevel + height * 0.05f, figures);
    }

    /// <summary>Returns the meshes of a part for a look, or null if the figure does not have this look.</summary>
    private SceneObject? FindGear(string part, int look) =>
        Assets.Find<SceneObject>($"Prefabs/MeshPacks/{template.Name}_{part}_{look}");

    /// <summary>Creates a copy of the figure that stands still in a pose of a clip.</summary>
    /// <param name="clip">The clip, or null for the pose in which the figure was modelled.</param>
    /// <param name="time">The time in the clip, in seconds.</param>
    /// <param name="viewAngle">The direction from which the figure is seen, in degrees.</param>
    /// <param name="look">The number of the look, beginning with 1.</param>
    private SceneObject CreateFigure(Model model, Clip? clip, float time, float viewAngle, int look)
    {
        var figure = template.Clone();
        figure.Get<Animator>()!.Enabled = false;
        figure.LocalRotation = Rotations.FromEuler(new Vector3(0, 180 + viewAngle, 0));

        var pose = Array.ConvertAll(model.Nodes, node => node.Rest);
        clip?.Sample(time, pose);
        foreach (var (node, transform) in model.Nodes.Zip(pose))
        {
            var part = figure.FindDescendant(node.Name)!;
            transform.ApplyTo(part);
            if (!node.Name.StartsWith(PartPrefix, StringComparison.Ordinal))
                continue;

            var gear = FindGear(node.Name[PartPrefix.Length..], look).OrNull();
            if (gear != null)
                part.Get<Renderer>()!.Mesh = gear.Get<KQ_MeshPackCtrl>()!.a_vMeshPack.a_vMesh;
        }

        return figure;
    }

    /// <summary>Draws figures side by side, destroys them and returns the path of the picture.</summary>
    /// <param name="name">The name of the file, without its extension.</param>
    /// <param name="width">Width of the picture in pixels.</param>
    /// <param name="height">Height of the picture in pixels.</param>
    /// <param name="metres">Height of the picture in metres of the scene.</param>
    /// <param name="level">The height in the scene that is in the middle of the picture, in metres.</param>
    /// <param name="figures">The figures, from left to right.</param>
    private string DrawRow(string name, int width, int height, float metres, float level, SceneObject[] figures)
    {
        Screen.Resize(width, height);
        var root = new SceneObject("stage");
        float distance = metres * CameraDistance;
        float spacing = metres * width / height / figures.Length;
        foreach (var (index, figure) in figures.Index())
        {
            figure.SetParent(root);
            figure.LocalPosition = Vector3.UnitX * spacing * (index - (figures.Length - 1) / 2f);

            // Turns figures at the edge a little, so that the camera sees all of them from the same side.
            float angleToCamera = MathF.Atan2(figure.LocalPosition.X, distance);
            figure.LocalRotation *= Quaternion.CreateFromAxisAngle(Vector3.UnitY, angleToCamera);
        }

        AddCamera(root, distance, level);
        client.Frame(0);
        string file = Path.Combine(folder, name + ".png");
        using var picture = window.Capture();
        picture.Save(file);
        root.DestroyNow();
        return file;
    }

    /// <summary>Adds a camera that looks at the figures from the front and a little from above.</summary>
    private static void AddCamera(SceneObject root, float distance, float level)
    {
        const float risePerDistance = 0.15f;

        var camera = new SceneObject("camera", root)
        {
            Position = new Vector3(0, level + distance * risePerDistance, -distance),
        };
        camera.LookAt(Vector3.UnitY * level);
        camera.Add(
            new Camera
            {
                FieldOfView = float.RadiansToDegrees(1 / CameraDistance),
                Near = 1,
                Backdrop = Backdrop.Colour,
                BackdropColour = Theme.Colours["edge"],
            }
        );
    }

    /// <summary>Combines pictures into one. Width and height are those of each picture on the sheet.</summary>
    private void SaveSheet(string name, int columns, int width, int height, IEnumerable<string> pictures)
    {
        using var sheet = Screenshot.ContactSheet([.. pictures], columns, width, height);
        sheet.Save($"{folder}_{name}.png");
    }
}
