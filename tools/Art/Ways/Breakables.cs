using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>What stands at the edges of a way and falls apart when a weapon strikes it. It blocks nobody.</summary>
internal static class Breakables
{
    public static void Write(ArtOutput output)
    {
        var site = new Site("breakables", Palette.Fields, Polygon.Regular(4, 4), seed: 5);
        var straw = Palette.Wood * 1.1f;
        Write(
            output,
            site,
            "crates",
            "#B07840",
            (new(-0.45f, 0.47f, 0), () => site.Crate(Up(-0.47f), 8, 0.94f)),
            (new(-0.4f, 1.25f, 0.05f), () => site.Crate(Up(-0.3f), 30, 0.6f)),
            (new(0.55f, 0.49f, 0.1f), () => site.Barrel(Up(-0.49f))),
            (new(0.2f, 0.25f, -0.6f), () => site.Crate(Up(-0.24f), -20, 0.48f)),
            (new(0.52f, 1.05f, 0.1f), () =>
                site.Brush.With(straw).Lathe(default, 9, (0.3f, -0.04f), (0.3f, 0.04f), (0, 0.04f))
            )
        );
        Write(
            output,
            site,
            "urns",
            "#C87848",
            (new(-0.42f, 0.5f, 0.1f), () => Urn(site, 1, 0xB06038)),
            (new(0.4f, 0.42f, 0.15f), () => Urn(site, 0.84f, 0x4C7890)),
            (new(0, 0.33f, -0.45f), () => Urn(site, 0.66f, 0xC09048)),
            (new(0.72f, 0.26f, -0.35f), () => Urn(site, 0.52f, 0xB06038))
        );
        Write(
            output,
            site,
            "eggs",
            "#B8E888",
            [
                .. Around(6)
                    .Select(
                        (bearing, index) =>
                            (
                                index == 0 ? Up(0.62f) : Polar(bearing, 0.46f).Lifted(0.3f),
                                (Action)(
                                    () =>
                                        site
                                            .Brush.With(
                                                ((Paint)0xC8D0D8).Towards(
                                                    Paint.Glowing(0x9CD87C, 0.35f),
                                                    index % 3 * 0.35f
                                                )
                                            )
                                            .Ball(default, new(0.3f, 0.38f, 0.3f), 8, 5)
                                )
                            )
                    ),
            ]
        );
        Write(
            output,
            site,
            "snowman",
            "#F0F8FF",
            (Up(0.42f), () => site.Brush.With(0xC8D8F0).Ball(default, new(0.52f, 0.46f, 0.52f), 10, 6)),
            (Up(1.05f), () =>
            {
                site.Brush.With(0xC8D8F0).Ball(default, new(0.37f), 10, 6);
                foreach (float height in (float[])[-0.1f, 0.1f])
                    site.Brush.With(0x28242C).Ball(new(0, height, -0.36f), new(0.045f), 5, 2);
                site.Brush.Mirrored(() =>
                    site.Brush.With(Palette.Timber).Rod(new(0.3f, 0.1f, 0), new(0.85f, 0.35f, -0.1f), 0.035f, 0.015f, 4)
                );
            }),
            (Up(1.55f), () =>
            {
                site.Brush.With(0xC8D8F0).Ball(default, new(0.27f), 9, 5);
                site.Brush.With(0xE87C28).Rod(new(0, 0, -0.24f), new(0, -0.02f, -0.56f), 0.06f, 0.01f, 5);
                site.Brush.Mirrored(() => site.Brush.With(0x28242C).Ball(new(0.1f, 0.08f, -0.23f), new(0.035f), 5, 2));
                site.Brush.With(0xB83430).Lathe(Up(-0.26f), 10, (0.25f, 0), (0.3f, 0.05f), (0.25f, 0.12f));
            }),
            (Up(1.82f), () =>
                site.Brush.With(0x3C3444).Lathe(default, 10, (0.34f, -0.05f), (0.2f, 0), (0.18f, 0.3f), (0, 0.31f))
            )
        );
        Write(
            output,
            site,
            "skulls",
            "#E8DCC0",
            [
                .. new[]
                {
                    new Vector3(-0.42f, 0, 0.1f),
                    new(0.42f, 0, 0.1f),
                    new(0, 0, -0.4f),
                    new(0, 0.45f, 0),
                    new(0.03f, 0.9f, 0),
                }.Select(
                    (foot, index) =>
                        (
                            foot,
                            (Action)(
                                () =>
                                    site.At(
                                        default,
                                        index * 40 - 50,
                                        () => site.Skull(0x1C1620, isHorned: index == 4),
                                        0.62f
                                    )
                            )
                        )
                ),
            ]
        );
    }

    private static void Urn(Site site, float size, Paint clay) =>
        site.At(
            Up(-size / 2),
            0,
            () =>
            {
                site.Brush.With(clay)
                    .Lathe(
                        default,
                        10,
                        (0.18f, 0),
                        (0.38f, 0.42f),
                        (0.3f, 0.75f),
                        (0.15f, 0.86f),
                        (0.22f, 1),
                        (0.15f, 1),
                        (0, 0.9f)
                    );
                site.Brush.With(clay * 1.5f).Lathe(default, 10, (0.385f, 0.4f), (0.375f, 0.5f));
            },
            size
        );

    /// <summary>
    /// The pieces turn about where they stand. They come to rest on a slab of their own, since the way ends before
    /// them.
    /// </summary>
    private static void Write(
        ArtOutput output,
        Site site,
        string name,
        string dust,
        params (Vector3 Place, Action Model)[] pieces
    )
    {
        var file = new GlbFile();
        var solid = file.AddMaterial("props", extras: new() { ["_Rim"] = 0.35 });
        foreach (var (number, (place, model)) in pieces.Index())
        {
            file.AddNode($"piece_{number}", null, place).Mesh = file.AddMesh(
                $"piece_{number}",
                site.Prop("piece", model).Shape,
                material: solid
            );
        }
        output.Write($"models/ways/break_{name}.glb", file.ToBytes());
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
                       lifetime="0.5 0.8" colour="{dust}" cover="1">
              <particles look="puff" shape="sphere" radius="0.4" burst="6" spread="180" speed="0.6 1.4" drag="3"
                  size="0.6 0.9" growth="1.8"
                         angle="0 360" lifetime="0.5 0.8" fadeOut="0.7" colour="{dust}80" cover="1" />
            </particles>

            """
        );
    }
}
