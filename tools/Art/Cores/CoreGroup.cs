namespace Orvane.Art.Cores;

/// <summary>A guild's crystal core, and the plinth that stays when it has been shattered.</summary>
internal sealed class CoreGroup : ArtGroup
{
    private const float Hover = 2.3f;
    private const int Shards = 5;

    private static readonly Paint Deep = new(Paint.Rgb(0x1438A8), 0, 0.9f, 0.15f);
    private static readonly Paint Bright = new(Paint.Rgb(0x38B8F0), 0, 0.9f, 0.45f);
    private static readonly Paint Stone = 0x585C70;

    public override string Name => "Cores";

    public override void Make(ArtOutput output)
    {
        output.Write("models/cores/guild_core.glb", Core());
        output.Write("models/cores/guild_core_plinth.glb", Plinth());
    }

    private static Vector3 Round(float turns, float radius, float height) =>
        new(MathF.Sin(turns * MathF.Tau) * radius, height, MathF.Cos(turns * MathF.Tau) * radius);

    private static Quaternion Turned(float turns, float tilt = 0) =>
        Quaternion.CreateFromYawPitchRoll(turns * MathF.Tau, 0, tilt);

    private static void Crystal(Shape shape, Vector3 centre, float height, float radius) =>
        shape
            .With(Bright)
            .Tube(
                [
                    new Ring(centre + new Vector3(0, -0.5f * height, 0), 0.01f) { Paint = Deep },
                    new Ring(centre + new Vector3(0, -0.14f * height, 0), radius)
                    {
                        Paint = Paint.Mix(Deep, Bright, 0.35f),
                    },
                    new Ring(centre + new Vector3(0, 0.2f * height, 0), radius * 0.86f) { Paint = Bright },
                    new Ring(centre + new Vector3(0, 0.5f * height, 0), 0.01f)
                    {
                        Paint = Paint.Glowing(0xC8F4FF, 0.8f),
                    },
                ],
                sides: 6
            );

    private static byte[] Core()
    {
        var shape = new Shape { Faceted = true };
        Crystal(shape, Vector3.Zero, 3.6f, 0.85f);
        for (int i = 0; i < Shards; i++)
            Crystal(shape, Round((float)i / Shards, 1.3f, i % 2 * 0.7f - 0.6f), 0.95f, 0.18f);

        var (file, rest) = (new GlbFile(), new Vector3(0, Hover, 0));
        var spin = file.AddNode("spin", position: rest);
        var body = file.AddNode("body", spin);
        body.Mesh = file.AddMesh("crystal", shape);
        file.AddNode("dock_hit", position: new(0, 1.6f, 0));
        file.AddNode("dock_head", position: new(0, 4.3f, 0));
        file.AddNode("dock_feet");

        var idle = file.AddClip("idle");
        var phases = Enumerable.Range(0, 33).Select(step => step / 32f).ToList();
        GlbFile.AddMoves(
            idle,
            spin,
            phases.Select(phase => (phase * 8, rest + new Vector3(0, MathF.Sin(phase * 2 * MathF.Tau) * 0.1f, 0)))
        );
        GlbFile.AddTurns(
            idle,
            body,
            phases.Select(phase => (phase * 8, Turned(0, MathF.Sin(phase * MathF.Tau) * 0.04f)))
        );

        GlbFile.AddTurns(file.AddClip("hit"), body, Shiver(0.3f, 0.07f));

        var rise = file.AddClip("spawn", (0, "ExecFX(@Prefabs/FX/fx_core_return)"));
        GlbFile.AddScales(rise, body, [(0, new(0.05f)), (0.7f, new(1.12f)), (1, Vector3.One)]);
        GlbFile.AddTurns(
            rise,
            body,
            Enumerable.Range(0, 9).Select(step => (step / 8f, Turned(1 - MathF.Pow(1 - step / 8f, 2))))
        );

        // No later, since the words that it is destroyed come at once.
        const float burst = 0.15f;
        var shatter = file.AddClip("die", (burst, "ExecFX(@Prefabs/FX/fx_core_shatter)"));
        GlbFile.AddTurns(shatter, body, Shiver(burst, 0.1f));
        GlbFile.AddScales(
            shatter,
            body,
            [(0, Vector3.One), (burst, new(1.2f)), (burst + 0.05f, new(0.001f)), (1, new(0.001f))]
        );
        return file.ToBytes();

        static IEnumerable<(float, Quaternion)> Shiver(float seconds, float tilt) =>
            Enumerable
                .Range(0, 7)
                .Select(step =>
                    (
                        seconds * step / 6,
                        Turned(
                            0,
                            step % 6 == 0 ? 0
                                : step % 2 == 0 ? -tilt
                                : tilt
                        )
                    )
                );
    }

    // Low enough to be walked over.
    private static byte[] Plinth()
    {
        var shape = new Shape { Faceted = true };
        shape.With(Stone * 0.8f).Rod(new(0, -0.1f, 0), new(0, 0.05f, 0), 3.1f, 3, sides: 12);
        shape.With(Paint.Glowing(0x38B8F0, 0.6f)).Rod(Vector3.Zero, new(0, 0.065f, 0), 2.5f, sides: 12);
        shape.With(Stone).Rod(Vector3.Zero, new(0, 0.09f, 0), 2.38f, 2.34f, sides: 12);
        shape.With(Stone * 0.7f).Rod(Vector3.Zero, new(0, 0.3f, 0), 1.2f, 0.95f, sides: 6);
        for (int i = 0; i < 6; i++)
        {
            shape
                .With(Paint.Metallic(0xB8863C))
                .Spike(Round(i / 6f, 0.8f, 0.2f), Round(i / 6f, 1.25f, 0.6f), Round(i / 6f, 0.85f, 1.2f), 0.16f, 0.12f);
        }

        var file = new GlbFile();
        file.AddNode("plinth").Mesh = file.AddMesh("plinth", shape);
        return file.ToBytes();
    }
}
