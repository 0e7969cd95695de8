using Orvane.Art.Places;

namespace Orvane.Art.Ways;

internal static class Breakables
{
    private static readonly Paint Snow = 0xC8D8F0;
    private static readonly Paint Coal = 0x28242C;

    public static void Write(ArtOutput output)
    {
        var site = new Site("breakables", Palette.Fields, Polygon.Regular(sides: 4, radius: 4), seed: 5);
        Write(output, site, "crates", dustColour: "#B07840", CreateCrates(site));
        Write(output, site, "urns", dustColour: "#C87848", CreateUrns(site));
        Write(output, site, "eggs", dustColour: "#B8E888", CreateEggs(site));
        Write(output, site, "snowman", dustColour: "#F0F8FF", CreateSnowman(site));
        Write(output, site, "skulls", dustColour: "#E8DCC0", CreateSkulls(site));
    }

    private static Piece[] CreateCrates(Site site) =>
        [
            new(new(-0.45f, 0.47f, 0), () => site.AddCrate(Up(-0.47f), bearing: 8, size: 0.94f)),
            new(new(-0.4f, 1.25f, 0.05f), () => site.AddCrate(Up(-0.3f), bearing: 30, size: 0.6f)),
            new(new(0.55f, 0.49f, 0.1f), () => site.AddBarrel(Up(-0.49f))),
            new(new(0.2f, 0.25f, -0.6f), () => site.AddCrate(Up(-0.24f), bearing: -20, size: 0.48f)),
            new(new(0.52f, 1.05f, 0.1f), () =>
                site
                    .Shape.With(Palette.Wood * 1.1f)
                    .Lathe(Vector3.Zero, sides: 9, (0.3f, -0.04f), (0.3f, 0.04f), (0, 0.04f))
            ),
        ];

    private static Piece[] CreateUrns(Site site)
    {
        return
        [
            new(new(-0.42f, 0.5f, 0.1f), () => AddUrn(size: 1, clay: 0xB06038)),
            new(new(0.4f, 0.42f, 0.15f), () => AddUrn(size: 0.84f, clay: 0x4C7890)),
            new(new(0, 0.33f, -0.45f), () => AddUrn(size: 0.66f, clay: 0xC09048)),
            new(new(0.72f, 0.26f, -0.35f), () => AddUrn(size: 0.52f, clay: 0xB06038)),
        ];

        void AddUrn(float size, Paint clay) =>
            site.BuildAt(
                Up(-size / 2),
                bearing: 0,
                () =>
                {
                    site.Shape.With(clay)
                        .Lathe(
                            Vector3.Zero,
                            sides: 10,
                            (0.18f, 0),
                            (0.38f, 0.42f),
                            (0.3f, 0.75f),
                            (0.15f, 0.86f),
                            (0.22f, 1),
                            (0.15f, 1),
                            (0, 0.9f)
                        );
                    site.Shape.With(clay * 1.5f).Lathe(Vector3.Zero, sides: 10, (0.385f, 0.4f), (0.375f, 0.5f));
                },
                size
            );
    }

    private static Piece[] CreateEggs(Site site)
    {
        return
        [
            .. EvenBearings(6).Select((bearing, index) => new Piece(PositionOf(bearing, index), () => AddEgg(index))),
        ];

        static Vector3 PositionOf(float bearing, int index) =>
            index == 0 ? Up(0.62f) : Polar(bearing, 0.46f).AtHeight(0.3f);

        void AddEgg(int index)
        {
            var paint = ((Paint)0xC8D0D8).MixedWith(Paint.Glowing(0x9CD87C, glow: 0.35f), index % 3 * 0.35f);
            site.Shape.With(paint).Ball(Vector3.Zero, new(0.3f, 0.38f, 0.3f), sides: 8, bands: 5);
        }
    }

    private static Piece[] CreateSnowman(Site site)
    {
        return
        [
            new(Up(0.42f), () =>
                site.Shape.With(Snow).Ball(Vector3.Zero, new(0.52f, 0.46f, 0.52f), sides: 10, bands: 6)
            ),
            new(Up(1.05f), AddMiddle),
            new(Up(1.55f), AddHead),
            new(Up(1.82f), () =>
                site
                    .Shape.With(0x3C3444)
                    .Lathe(Vector3.Zero, sides: 10, (0.34f, -0.05f), (0.2f, 0), (0.18f, 0.3f), (0, 0.31f))
            ),
        ];

        void AddMiddle()
        {
            site.Shape.With(Snow).Ball(Vector3.Zero, new(0.37f), sides: 10, bands: 6);
            foreach (float height in (float[])[-0.1f, 0.1f])
                site.Shape.With(Coal).Ball(new(0, height, -0.36f), new(0.045f), sides: 5, bands: 2);
            site.Shape.AddMirrored(() =>
                site
                    .Shape.With(Palette.Timber)
                    .Rod(new(0.3f, 0.1f, 0), new(0.85f, 0.35f, -0.1f), radius: 0.035f, endRadius: 0.015f, sides: 4)
            );
        }

        void AddHead()
        {
            site.Shape.With(Snow).Ball(Vector3.Zero, new(0.27f), sides: 9, bands: 5);
            site.Shape.With(0xE87C28)
                .Rod(new(0, 0, -0.24f), new(0, -0.02f, -0.56f), radius: 0.06f, endRadius: 0.01f, sides: 5);
            site.Shape.AddMirrored(() =>
                site.Shape.With(Coal).Ball(new(0.1f, 0.08f, -0.23f), new(0.035f), sides: 5, bands: 2)
            );
            site.Shape.With(0xB83430).Lathe(Up(-0.26f), sides: 10, (0.25f, 0), (0.3f, 0.05f), (0.25f, 0.12f));
        }
    }

    private static Piece[] CreateSkulls(Site site)
    {
        Vector3[] positions =
        [
            new(-0.42f, 0, 0.1f),
            new(0.42f, 0, 0.1f),
            new(0, 0, -0.4f),
            new(0, 0.45f, 0),
            new(0.03f, 0.9f, 0),
        ];
        return [.. positions.Select((position, index) => new Piece(position, () => AddSkull(index)))];

        void AddSkull(int index) =>
            site.BuildAt(
                Vector3.Zero,
                bearing: index * 40 - 50,
                () => site.AddSkull(eyes: 0x1C1620, isHorned: index == 4),
                scale: 0.62f
            );
    }

    private static void Write(ArtOutput output, Site site, string name, string dustColour, Piece[] pieces)
    {
        output.Write($"models/ways/break_{name}.glb", CreateModel(site, pieces));
        output.Write(
            $"templates/Prefabs/Ambience/break_{name}.xml",
            $"""
            <object name="break_{name}">
              <BoxCollider Centre="0 -0.25 0" Size="5 0.5 5" />
              <model name="pieces" src="models/ways/break_{name}">
                <BoxCollider Centre="0 0.7 0" Size="1.5 1.4 1.3" />
                <SoundSource Clip="hit_block" PlayWhenShown="false" />
                <destroyobject Drag="0.4" effect="Prefabs/Ambience/splinters_{name}" />
              </model>
            </object>

            """
        );
        output.Write(
            $"templates/Prefabs/Ambience/splinters_{name}.xml",
            $"""
            <particles name="splinters" destroyWhenDone="true" position="0 0.7 0" look="shard" shape="sphere"
                radius="0.4" burst="16"
                       direction="0 1 0" spread="80" speed="2 5" gravity="9" size="0.1 0.22" angle="0 360"
                       spin="-400 400"
                       lifetime="0.5 0.8" colour="{dustColour}" cover="1">
              <particles look="puff" shape="sphere" radius="0.4" burst="6" spread="180" speed="0.6 1.4" drag="3"
                  size="0.6 0.9" growth="1.8"
                         angle="0 360" lifetime="0.5 0.8" fadeOut="0.7" colour="{dustColour}80" cover="1" />
            </particles>

            """
        );
    }

    /// <summary>Each piece gets its own node, so that the game can move the pieces separately.</summary>
    private static byte[] CreateModel(Site site, Piece[] pieces)
    {
        var file = new GlbFile();
        var material = file.AddMaterial("props", extras: new() { ["_Rim"] = 0.35 });
        foreach (var (number, piece) in pieces.Index())
        {
            string nodeName = $"piece_{number}";
            var node = file.AddNode(nodeName, parent: null, piece.Position);
            node.Mesh = file.AddMesh(nodeName, site.CreateProp("piece", piece.Model).Shape, material: material);
        }

        return file.ToBytes();
    }

    /// <summary>
    /// "Model" builds the piece around (0, 0, 0). The piece is then moved to its "Position" in the breakable object.
    /// </summary>
    private sealed record Piece(Vector3 Position, Action Model);
}
