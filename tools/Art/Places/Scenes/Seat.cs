/*
 * Turns three stacked profiles, a stone foot, a gold rim and a red cushion, into one mesh and
 * returns it as a GLB file.
 */
namespace Orvane.Art.Places;

/// <summary>The stool on which a hero sits in the character selection.</summary>
internal static class Seat
{
    public static byte[] CreateModel()
    {
        var shape = new Shape();
        var file = new GlbFile();
        shape
            .With(Palette.Town.Stone * 0.9f)
            .Lathe(Vector3.Zero, sides: 8, (0.44f, 0), (0.44f, 0.07f), (0.33f, 0.11f), (0.3f, 0.24f), (0.42f, 0.3f));
        shape
            .With(Palette.Gold)
            .Lathe(Vector3.Zero, sides: 8, (0.42f, 0.3f), (0.44f, 0.31f), (0.44f, 0.34f), (0.38f, 0.34f));
        // The cushion starts at 0.33, below the rim's inner edge at 0.34, and bulges over that
        // edge to a radius of 0.4, which hides the joint.
        shape.With(0x8C2830).Lathe(Vector3.Zero, sides: 12, (0.36f, 0.33f), (0.4f, 0.37f), (0.35f, 0.415f), (0, 0.42f));
        file.AddNode("seat").Mesh = file.AddMesh(
            "seat",
            shape,
            material: file.AddMaterial("seat", extras: new() { ["_Rim"] = 0.35 })
        );
        return file.ToBytes();
    }
}
