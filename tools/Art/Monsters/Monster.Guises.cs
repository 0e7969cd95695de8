namespace Orvane.Art.Monsters;

/// <summary>
/// A monster's body and motions made into a boss of its own: dyed, crowned and armed with an element.
/// </summary>
/// <param name="Hide">What its body is dyed in.</param>
/// <param name="Light">What glows on it.</param>
/// <param name="Element">Shows its great attack.</param>
internal sealed record Guise(string Name, int Hide, int Light, Tint Tint, Flair Element, params Regalia[] Regalia);

internal enum Regalia
{
    Crown,
    Horns,
    Antlers,
    Halo,
    Spines,
    Wings,
    Mantle,
    Sacs,
    Banner,
}

// Regalia are fitted to the bounds of what hangs on a bone, so that each suits any body.
internal abstract partial class Monster
{
    private const float BossWarningSeconds = 1;

    public Guise? Guise { get; init; }

    private string Back =>
        ((string[])["abdomen", "chest", "head"]).First(bone => Bones.Bones.Any(one => one.Name == bone));

    /// <summary>The heavy blow and the great attack are both marked on the ground first.</summary>
    private Blow InGuise(Blow blow, int place) =>
        Guise == null || place is not (2 or 3)
            ? blow
            : (blow.Missile == null ? blow : new Blow(Zone.Lane(place == 2 ? 7.6f : 5, 1.8f), Impact.KnockDown)) with
            {
                Flairs = place == 2 ? [Flairs.Shock] : [Flairs.Shock, Guise.Element],
                Tint = Guise.Tint,
                Warns = true,
                Jolt = 1,
            };

    private void Disguise(Guise guise)
    {
        var (hide, light) = ((Paint)guise.Hide, Paint.Glowing(guise.Light, 0.5f));
        Dye(hide, light);
        var (head, back) = (BoundsOf("head"), BoundsOf(Back));
        foreach (var piece in guise.Regalia)
        {
            bool onHead = piece <= Regalia.Halo;
            if (IsBare && onHead)
                continue;
            var (middle, half) = onHead ? head : back;
            Body.Binding = Bones[onHead ? "head" : Back];
            Body.Placed(middle, Quaternion.Identity, 1, () => Adorn(piece, half, hide, light));
        }
    }

    // Keep this long loop apart from the closures above: in one method with them, an optimised run found their captured
    // "this" empty.
    private void Dye(Paint hide, Paint light)
    {
        foreach (ref var corner in Body.Corners)
        {
            float brightness = Vector3.Dot(corner.Paint.Colour, new(0.3f, 0.5f, 0.2f));
            var dyed = corner.Paint.Glow > 0.2f ? light.Colour : (hide * (0.35f + 1.5f * brightness)).Colour;
            corner.Paint = corner.Paint with
            {
                Colour = Vector3.Lerp(corner.Paint.Colour, dyed, corner.Paint.Metal > 0 ? 0.2f : 0.8f),
            };
        }
    }

    /// <summary>
    /// In centimetres. Measured by the spread of the corners, so that an ear or a horn does not count as the head.
    /// </summary>
    private (Vector3 Middle, Vector3 Half) BoundsOf(string bone)
    {
        var corners = Body.Corners.ToArray();
        var bound = Array.FindAll(corners, corner =>
            (corner.Binding.Share > 0.5f ? corner.Binding.Other : corner.Binding.Bone) == Bones[bone]
        );
        var points = Array.ConvertAll(bound.Length > 0 ? bound : corners, corner => corner.Position / Centimetre);
        var middle = points.Aggregate(Vector3.Add) / points.Length;
        var half = points.Select(point => Vector3.Abs(point - middle)).Aggregate(Vector3.Add) / points.Length * 1.6f;
        return (middle with { X = 0 }, half);
    }

    private void Adorn(Regalia piece, Vector3 half, Paint hide, Paint light)
    {
        float size = (half.X + half.Y + half.Z) / 3;
        Vector3 At(float x, float y, float z) => new Vector3(x, y, z) * size;
        void Point(Paint paint, Vector3 root, Vector3 bend, Vector3 tip, float width) =>
            Use(paint).Spike(root, bend, tip, width * size, width * size, tipPaint: light, sides: 4);
        Vector3 Towards(float degrees) => Vector3.Transform(Vector3.UnitZ, Turns.Euler(0, degrees));

        switch (piece)
        {
            case Regalia.Crown:
                Use(Gold)
                    .Loft(
                        [Round(At(0, 0.75f, -0.15f), size * 0.78f), Round(At(0, 1.1f, -0.15f), size * 0.86f)],
                        8,
                        capLast: false
                    );
                for (int tine = 0; tine < 6; tine++)
                {
                    var root = At(0, 1.05f, -0.15f) + Towards(tine * 60) * size * 0.72f;
                    Point(
                        Gold,
                        root,
                        root + At(0, 0.4f, 0),
                        root + At(0, tine == 0 ? 1.2f : 0.8f, 0) + Towards(tine * 60) * size / 4,
                        0.2f
                    );
                }

                break;
            case Regalia.Horns:
                Body.Mirrored(() =>
                    Point(Ink, At(0.6f, 0.4f, -0.2f), At(2.5f, 0.5f, -0.4f), At(1.9f, 2.5f, 0.4f), 0.42f)
                );
                break;
            case Regalia.Antlers:
                Body.Mirrored(() =>
                {
                    Point(Ivory, At(0.4f, 0.6f, -0.4f), At(1.3f, 1.8f, -0.9f), At(2.3f, 3.4f, -1.3f), 0.24f);
                    Point(Ivory, At(1, 1.45f, -0.75f), At(0.9f, 2.2f, -0.2f), At(0.7f, 2.9f, 0.2f), 0.16f);
                    Point(Ivory, At(1.5f, 2.1f, -0.95f), At(2.3f, 2.1f, -0.6f), At(3, 2.5f, -0.3f), 0.15f);
                });
                break;
            case Regalia.Halo:
                for (int ray = -4; ray <= 4; ray++)
                {
                    var way = Vector3.Transform(At(0, 1, 0), Turns.Euler(0, 0, ray * 28));
                    var hub = At(0, 0.3f, -1.2f);
                    Point(Gold, hub + way * 1.7f, hub + way * 2.1f, hub + way * (ray % 2 == 0 ? 3.3f : 2.7f), 0.24f);
                }

                break;
            case Regalia.Spines:
                for (int spine = 0; spine < 3; spine++)
                {
                    var (root, reach) = (new Vector3(0.45f, 0.75f, 0.1f - spine * 0.42f) * half, 1.25f - spine * 0.22f);
                    Body.Mirrored(() =>
                        Point(
                            hide,
                            root,
                            root + At(0.3f, 0.5f, -0.2f) * reach,
                            root + At(0.7f, 1.2f, -0.5f) * reach,
                            0.24f
                        )
                    );
                }

                break;
            case Regalia.Wings:
                for (int quill = 0; quill < 4; quill++)
                {
                    var root = new Vector3(0.4f, 0.4f, -0.7f) * half;
                    var tip =
                        root
                        + Vector3.Transform(At(0, 4.2f - quill * 0.4f, -0.8f), Turns.Euler(0, 0, -32 - quill * 20));
                    Use(hide * 0.5f);
                    Body.Mirrored(() =>
                        Leaf(
                            root,
                            (root + tip) / 2 + At(0, 0.5f, 0),
                            tip,
                            size * 0.5f,
                            size * 0.1f,
                            Vector3.UnitZ,
                            light
                        )
                    );
                }

                break;
            case Regalia.Mantle:
                Use(hide * 0.6f);
                Rag(
                    new Vector3(-1.3f, 0.9f, -0.9f) * half,
                    new Vector3(1.3f, 0.9f, -0.9f) * half,
                    At(0, -4.4f, -0.9f),
                    At(0, 0, -0.4f),
                    3,
                    1.5f
                );
                Body.Mirrored(() =>
                    Point(Iron, half * new Vector3(1.2f, 0.9f, 0), At(2, 1.3f, 0), At(2.5f, 2.4f, 0), 0.5f)
                );
                break;
            case Regalia.Sacs:
                foreach (
                    var place in (Vector3[])[new(0.55f, 0.7f, 0.3f), new(0.8f, 0.35f, -0.4f), new(0.25f, 0.8f, -0.55f)]
                )
                {
                    Body.Mirrored(() => Use(light).Ball(place * half, new(size * 0.34f), 6, 3));
                }
                break;
            case Regalia.Banner:
                Body.Mirrored(() =>
                {
                    Point(Wood, At(0.6f, 0, -0.95f), At(0.7f, 1.5f, -1), At(0.8f, 3.3f, -1.05f), 0.09f);
                    Use(light with { Glow = 0.1f });
                    Rag(At(0.78f, 2.8f, -1.05f), At(1.6f, 2.8f, -1.1f), At(0, -1.4f, 0), At(0, 0, -0.1f));
                });
                break;
        }
    }
}
