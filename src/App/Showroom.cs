/*
 * Renders posed clones of unit layouts into PNG rows and joins the rows into sheets. Draw opens
 * the content and runs DrawAll for each matching layout; there, Stand poses a clone, Row
 * photographs a group of them, and Sheet combines the files. All rows share one client, window and
 * scene, so Row must remove its figures before the next row is drawn.
 */
using System.Numerics;
using Orvane.Desktop;
using Orvane.Game;

namespace Orvane.App;

/// <summary>
/// Draws figures for those who make them: each look from all sides, the face, and every clip as a row of poses.
/// </summary>
internal sealed class Showroom(Client client, GameWindow window, SceneObject template, string folder)
{
    private const string Units = "Prefabs/Units/";
    private const string PartPrefix = "part_";
    /// <summary>
    /// Must be at least 2, because Moments divides by one less to place the first and last pose at
    /// the ends of the clip.
    /// </summary>
    private const int PosesInARow = 7;
    private const int RowsOnASheet = 10;

    /// <summary>The longest capes and robes, which are the first to get in the way of a leg.</summary>
    private const int LookInClips = 3;

    /// <summary>From the camera to the figures, in heights of the picture.</summary>
    private const float Distance = 6;

    private static readonly float[] Sides = [0, 40, 90, 180];

    public static int Draw(Options options, string folder)
    {
        using var client = new Client();
        client.Log.Written += Gallery.PrintTrouble;
        ShippedContent.OpenBuiltIn();
        ShippedContent.OpenAll(options);
        Quality.Level = options.Quality ?? Quality.Names.Count - 1;
        using var window = new GameWindow("Orvane", hidden: true);
        new SceneObject("air").Add(new Atmosphere { SunBearing = -140, FogStart = 100 });
        var paths = Assets
            .OpenBundles.SelectMany(bundle => bundle.Contents)
            .Where(entry => entry.Kind == AssetKind.Layout)
            .Select(entry => entry.Path)
            .Where(path => path.StartsWith(Units, StringComparison.Ordinal) && path.Contains(options.Only));
        foreach (string path in paths.ToList())
        {
            var showroom = new Showroom(
                client,
                window,
                Assets.Find<SceneObject>(path)!,
                Path.Combine(folder, path[Units.Length..])
            );
            showroom.DrawAll(options.Clips);
        }

        Console.WriteLine($"The sheets are in {folder}, their rows in a folder for each figure.");
        return 0;
    }

    /// <summary>
    /// Spread evenly over the way that the bones travel, so that a quick blow gets as many pictures as its slow
    /// recovery.
    /// </summary>
    private static IEnumerable<float> Moments(Model model, Clip clip)
    {
        // The clip is measured at 121 points, and each pose is taken from one of them.
        const int steps = 120;
        var pose = Array.ConvertAll(model.Nodes, node => node.Rest);
        var travelled = new List<float> { 0 };
        clip.Sample(0, pose);
        for (int step = 1; step <= steps; step++)
        {
            // Sample overwrites the pose in place, so the comparison needs a copy.
            LocalTransform[] before = [.. pose];
            clip.Sample(clip.Length * step / steps, pose);
            // Abs treats a quaternion and its negative as the same rotation. Min keeps rounding
            // from pushing the value above 1, where Acos returns NaN.
            float turned = pose.Zip(before, (now, then) =>
                    MathF.Acos(Math.Min(1, Math.Abs(Quaternion.Dot(now.Rotation, then.Rotation))))
                )
                .Sum();
            // The small addition lets the way grow even while nothing turns. A motionless clip
            // ends at about 1.2, so its poses are spread evenly in time, 20 steps apart.
            travelled.Add(travelled[^1] + turned + 0.01f);
        }

        // Picks the last point whose way is within i sixths of the total. The factor 1.001 makes
        // up for rounding, so that the last pose reaches the end of the clip.
        return Enumerable
            .Range(0, PosesInARow)
            .Select(i =>
                clip.Length
                * travelled.FindLastIndex(way => way <= travelled[^1] * 1.001f * i / (PosesInARow - 1))
                / steps
            );
    }

    private void DrawAll(string[] clipBeginnings)
    {
        if (template.Get<Animator>().OrNull()?.Model.OrNull() is not { } model)
            return;
        // Weapons are left out, so that a long one doesn't make the figure small in its picture.
        var bounds = model
            .Meshes.Where(mesh => !mesh.Name.StartsWith("weapon", StringComparison.Ordinal))
            .Aggregate(Box3.Empty, (all, mesh) => all.Including(mesh.Bounds));
        // Wide or long figures count as taller, so that they fit too: one that is 1 high and 2
        // long gets 1.6.
        float height = Math.Max(bounds.Max.Y, Math.Max(bounds.Size.X, bounds.Size.Z) * 0.8f);
        var standing = model.FindClip("ui") ?? model.FindClip("idle");
        // Look 1 is drawn even without a weapon pack. Counting stops at the first gap, so with
        // packs 1, 2 and 4 only looks 1 and 2 appear.
        var looks = Enumerable
            .Range(1, int.MaxValue)
            .TakeWhile(look => look == 1 || Pack("weapon", look).Exists())
            .ToList();
        Sheet(
            "looks",
            1,
            1600,
            560,
            looks.Select(look =>
                Row(
                    $"look_{look}",
                    1600,
                    560,
                    height * 1.3f,
                    height * 0.55f,
                    [.. Sides.Select(side => Stand(model, standing, 0, side, look))]
                )
            )
        );
        Sheet("face", 1, 1600, 480, [Face(model, height)]);

        var clips = model.Clips.Where(clip =>
            clipBeginnings.Any(beginning => clip.Name.StartsWith(beginning, StringComparison.Ordinal))
        );
        // Pages count from 1: 23 clips give clips_1 and clips_2 with ten rows each, and clips_3
        // with three.
        foreach (var (page, some) in clips.Chunk(RowsOnASheet).Index())
        {
            Sheet(
                $"clips_{page + 1}",
                2,
                980,
                190,
                some.Select(clip =>
                    Row(
                        clip.Name,
                        1960,
                        380,
                        height * 1.6f,
                        height * 0.7f,
                        [.. Moments(model, clip).Select(time => Stand(model, clip, time, -60, LookInClips))]
                    )
                )
            );
        }
    }

    private SceneObject? Pack(string part, int look) =>
        Assets.Find<SceneObject>($"Prefabs/MeshPacks/{template.Name}_{part}_{look}");

    private string Face(Model model, float height)
    {
        // Without a clip, the figures keep their rest pose. They differ only in their turn around
        // the vertical axis, so the head of the first gives the level for all.
        SceneObject[] heads = [.. Sides.Select(side => Stand(model, null, 0, side, 1))];
        foreach (var figure in heads)
            figure.FindDescendant(PartPrefix + "helmet").OrNull()?.SetActive(false);
        float level = heads[0].FindDescendant("head").OrNull()?.Position.Y ?? height * 0.8f;
        return Row("face", 1600, 480, height * 0.42f, level + height * 0.05f, heads);
    }

    private SceneObject Stand(Model model, Clip? clip, float time, float side, int look)
    {
        var figure = template.Clone();
        // An enabled animator could replace the pose when Row runs a frame.
        figure.Get<Animator>()!.Enabled = false;
        figure.LocalRotation = Rotations.FromEuler(new Vector3(0, 180 + side, 0));
        // Starting from the rest pose gives bones that the clip doesn't move a defined place.
        var pose = Array.ConvertAll(model.Nodes, node => node.Rest);
        clip?.Sample(time, pose);
        foreach (var (node, placement) in model.Nodes.Zip(pose))
        {
            var thing = figure.FindDescendant(node.Name)!;
            placement.ApplyTo(thing);
            bool isPart = node.Name.StartsWith(PartPrefix, StringComparison.Ordinal);
            // For look 3, the node part_helmet takes its mesh from the pack whose name ends in
            // _helmet_3. A part without a pack for this look keeps the template's mesh.
            if (isPart && Pack(node.Name[PartPrefix.Length..], look).OrNull() is { } pack)
                thing.Get<Renderer>()!.Mesh = pack.Get<KQ_MeshPackCtrl>()!.a_vMeshPack.a_vMesh;
        }

        return figure;
    }

    /// <summary>Shows so many metres from the lower edge of the picture to the upper, around that level.</summary>
    private string Row(string name, int width, int height, float metres, float level, SceneObject[] figures)
    {
        Screen.Resize(width, height);
        var stage = new SceneObject("stage");
        // Divides the visible width evenly. Four figures then stand at -1.5, -0.5, 0.5 and 1.5
        // spacings from the middle.
        float spacing = metres * width / height / figures.Length;
        foreach (var (place, figure) in figures.Index())
        {
            figure.SetParent(stage);
            figure.LocalPosition = Vector3.UnitX * spacing * (place - (figures.Length - 1) / 2f);
            // Turns each figure by the angle of the camera's line of sight to it, so that
            // perspective doesn't change the side it shows. In a row of looks, the outer figures
            // turn by about 10 degrees.
            figure.LocalRotation *= Quaternion.CreateFromAxisAngle(
                Vector3.UnitY,
                MathF.Atan2(figure.LocalPosition.X, metres * Distance)
            );
        }

        var eye = new SceneObject("camera", stage)
        {
            Position = new Vector3(0, level + metres * Distance * 0.15f, -metres * Distance),
        };
        eye.LookAt(Vector3.UnitY * level);
        // For small angles, the visible height is about the angle in radians times the distance.
        // An angle of 1/6 at 6 picture heights therefore shows one picture height, with little
        // distortion.
        eye.Add(
            new Camera
            {
                FieldOfView = float.RadiansToDegrees(1 / Distance),
                Near = 1,
                Backdrop = Backdrop.Colour,
                BackdropColour = Theme.Colours["edge"],
            }
        );
        // Draws the stage without letting time pass. The capture must follow before the stage is
        // destroyed, and the stage must be gone before the next row, or its figures would appear
        // there too.
        client.Frame(0);
        string file = Path.Combine(folder, name + ".png");
        using var picture = window.Capture();
        picture.Save(file);
        stage.DestroyNow();
        return file;
    }

    private void Sheet(string name, int columns, int width, int height, IEnumerable<string> rows)
    {
        // The rows are lazy, so spreading them here is what draws them, one after the other. The
        // sheet is saved beside the figure's folder, with the folder's name as its beginning.
        using var sheet = Screenshot.ContactSheet([.. rows], columns, width, height);
        sheet.Save($"{folder}_{name}.png");
    }
}
