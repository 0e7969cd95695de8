namespace Orvane.Testing;

/// <summary>Tiny models that are built in code.</summary>
public static class TestModels
{
    /// <summary>A square around the origin that faces -z, towards a camera that has not been rotated.</summary>
    public static Geometry Square(float side, Colour colour)
    {
        Vertex Corner(float x, float y) =>
            new(new Vector3(x, y, 0) * side / 2)
            {
                Normal = -Vector3.UnitZ,
                Colour = Bytes4.FromFractions(colour.ToVector()),
            };
        return new Geometry([Corner(-1, -1), Corner(-1, 1), Corner(1, 1), Corner(1, -1)], [0, 1, 2, 0, 2, 3]);
    }

    /// <summary>A clip that moves the figure's "arm" along x from one position to another.</summary>
    public static Clip Slide(
        string name,
        float seconds,
        float from,
        float to,
        params (float Time, string Call)[] events
    ) =>
        new(
            name,
            seconds,
            [new ClipTrack(1, Positions: [new Vector3(from, 0, 0), new Vector3(to, 0, 0)], Rotations: [], Scales: [])],
            [.. events.Select(happening => new ClipEvent(happening.Time, NamedCall.Parse(happening.Call)))]
        );

    /// <summary>
    /// A model with the bones "root" and "arm", and a node "body" that shows the mesh "red". No node shows the second
    /// mesh, "blue". Both meshes follow the arm.
    /// </summary>
    public static Model Figure(params Clip[] clips)
    {
        static Mesh Skin(string name, Colour colour) =>
            new(new MeshChunk(0, Square(1, colour)))
            {
                Name = name,
                BoneNames = ["arm"],
                BindPoses = [Matrix4x4.Identity],
            };
        var rest = LocalTransform.At(Vector3.Zero);
        return new Model
        {
            Nodes = [new("root", -1, rest), new("arm", 0, rest), new("body", -1, rest, Mesh: 0)],
            Meshes = [Skin("red", new Colour(1, 0, 0)), Skin("blue", new Colour(0, 0, 1))],
            Clips = clips,
        };
    }

    /// <summary>Opens a bundle with the model as "figure" and the game's own animation graph as "unit".</summary>
    public static void Open(Model figure) =>
        Bundle.FromEntries(
            "models",
            [
                ("figure.model", () => ModelFile.Write(figure)),
                ("unit.graph", () =>
                    File.ReadAllBytes(Path.Combine(Repository.Root, "content", "animators", "unit.xml"))
                ),
            ]
        );
}
