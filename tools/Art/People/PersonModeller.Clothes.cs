namespace Orvane.Art.People;

internal sealed partial class PersonModeller
{
    private const float BeltHeight = 1.02f;

    private const float BeltToKnee = 0.44f;

    public void Tunic(Paint paint, Paint hips, Paint collar) =>
        WrapAround(
            TrunkRing,
            sides: 12,
            (At: 0.8f, Clearance: -0.05f, hips),
            (At: 0.82f, Clearance: 0, hips),
            (At: 0.92f, Clearance: 0, hips),
            (At: 1.05f, Clearance: 0, paint),
            (At: 1.16f, Clearance: 0, paint),
            (At: 1.28f, Clearance: 0, paint),
            (At: 1.39f, Clearance: 0, paint),
            (At: 1.45f, Clearance: 0, collar),
            (At: 1.49f, Clearance: 0.008f, collar)
        );

    /// <summary>Adds sleeves. Use the colour of the skin as "lower" to make the sleeves end at the elbows.</summary>
    /// <param name="puff">Distance between the upper arm and the sleeve in metres.</param>
    public void Sleeves(Paint upper, Paint lower, float puff = 0.01f) =>
        BothSides(() =>
            WrapAround(
                ArmRing,
                sides: 8,
                (At: -0.17f, Clearance: -0.03f, upper),
                (At: -0.12f, Clearance: 0, upper),
                (At: 0.08f, Clearance: 0.006f, upper),
                (At: 0.42f, puff, upper),
                (At: 0.62f, Clearance: puff * 0.6f, upper),
                (At: 0.64f, Clearance: 0, lower),
                (At: 1, Clearance: 0.003f, lower),
                (At: 1.35f, Clearance: 0, lower),
                (At: 2.05f, Clearance: 0, lower)
            )
        );

    public void Trousers(Paint paint, float puff = 0) =>
        BothSides(() =>
            WrapAround(
                LegRing,
                sides: 7,
                (At: -0.1f, Clearance: -0.012f, paint),
                (At: 0.35f, Clearance: puff * 0.5f, paint),
                (At: 0.8f, puff, paint),
                (At: 1.05f, Clearance: 0.003f, paint),
                (At: 1.55f, Clearance: -0.008f, paint)
            )
        );

    public void Belt(Palette palette, float width = 0.06f, Paint? paint = null)
    {
        var strap = paint ?? palette.Leather;
        var (low, high) = (BeltHeight - width / 2, BeltHeight + width / 2);
        WrapAround(
            TrunkRing,
            sides: 12,
            (low, Clearance: 0.026f, strap),
            (high, Clearance: 0.026f, Paint: strap * 0.8f),
            (At: high + 0.006f, Clearance: 0, strap)
        );
        var ring = TrunkRing(BeltHeight, clearance: 0.03f);
        Shape.Binding = ring.Binding!.Value;
        Brooch(ring.PointAt(90), size: 0.055f, palette);
    }

    public void Breastplate(Paint plate, Paint rim, float bottom = 1.15f, float clearance = 0.03f) =>
        WrapAround(
            TrunkRing,
            sides: 12,
            (At: bottom - 0.005f, Clearance: 0, rim),
            (bottom, Clearance: clearance * 0.8f, rim),
            (At: bottom + 0.025f, Clearance: clearance * 0.8f, plate),
            (At: 1.28f, clearance, plate),
            (At: 1.39f, Clearance: clearance * 0.8f, plate),
            (At: 1.45f, Clearance: 0.028f, rim),
            (At: 1.475f, Clearance: 0.026f, rim)
        );

    /// <summary>Adds a thin piece of cloth or metal to the trunk, between the heights "top" and "bottom".</summary>
    /// <param name="degreesAt">
    /// Function that returns the direction of a point from the middle of the trunk, in degrees: 0 is the right side of
    /// the person, and 90 the front. Its arguments are the position of the point on the piece, across and down, each
    /// from 0 to 1.
    /// </param>
    public void FlatPatch(
        Paint paint,
        float clearance,
        int columns,
        float top,
        float bottom,
        Func<float, float, float> degreesAt
    )
    {
        // Put the vertices of the cloth at the same heights as those of the trunk. Otherwise, the trunk would show
        // through the cloth.
        float[] rowEdges =
        [
            0,
            .. trunkGirth.Select(row => Ramp(row.At, top, bottom)).Where(share => share is > 0 and < 1).Order(),
            1,
        ];
        Cloth(
            EvenSteps(columns),
            rowEdges,
            (across, down) =>
            {
                var ring = TrunkRing(float.Lerp(top, bottom, down), clearance);
                return new(ring.PointAt(degreesAt(across, down)), ring.Binding!.Value);
            },
            (_, _) => paint
        );
    }

    public void ShoulderStrap(Paint paint, float clearance, float widthDegrees = 20)
    {
        FlatPatch(paint, clearance, columns: 1, top: 1.44f, bottom: 1.04f, (across, down) =>
            float.Lerp(128, 48, down) + (across - 0.5f) * widthDegrees
        );
        FlatPatch(paint, clearance, columns: 1, top: 1.44f, bottom: 1.04f, (across, down) =>
            float.Lerp(232, 312, down) + (across - 0.5f) * widthDegrees
        );
    }

    public void Lapels(Paint border, Paint shirt)
    {
        FlatPatch(shirt, clearance: 0.006f, columns: 2, top: 1.45f, bottom: 1.05f, (across, down) =>
            90 + (across * 2 - 1) * float.Lerp(40, 4, down)
        );
        BothSides(() =>
            FlatPatch(border, clearance: 0.01f, columns: 1, top: 1.45f, bottom: 1.05f, (across, down) =>
                float.Lerp(40, 76, down) + across * 13
            )
        );
    }

    public void ChestBrooch(Palette palette, float clearance, float size = 0.055f, float height = 1.3f)
    {
        Shape.Binding = skeleton["chest"];
        Brooch(TrunkRing(height, clearance).PointAt(90), size, palette);
    }

    /// <summary>Adds a skirt, or only a panel of a skirt if "from" and "to" are less than 360 degrees apart.</summary>
    /// <param name="from">
    /// Direction of the first edge in degrees. 0 is the right side of the body, and 90 the front.
    /// </param>
    /// <param name="flare">Metres by which the skirt moves away from the body for each metre of its length.</param>
    /// <param name="point">
    /// Metres by which the side edges are shorter than the middle, so that the hem is pointed.
    /// </param>
    /// <param name="layer">Additional distance from the body in metres, so that one skirt can cover another.</param>
    public void Skirt(
        float from,
        float to,
        float length,
        Paint paint,
        Paint hem,
        float flare = 0.22f,
        float point = 0,
        float layer = 0
    )
    {
        const float hemWidth = 0.055f;
        const float borderDegrees = 7;
        const float lowestTrunkRing = 0.92f;
        bool isClosed = to - from >= 360;
        bool isLong = length > 0.53f;
        bool hasFolds = length > 0.45f;

        bool isNarrowFrontPanel = to - from <= 90 && Math.Abs(from + to - 180) < 1;
        int columns = Math.Max(2, (int)MathF.Round((to - from) / 60) * 2);
        float borderShare = isClosed ? 0 : borderDegrees / (to - from);
        float[] columnEdges = EvenSteps(columns);
        if (!isClosed)
            columnEdges = [0, borderShare, .. EvenSteps(columns)[1..^1], 1 - borderShare, 1];
        float[] rowEdges = [0, 0.35f, 1 - 0.04f / length, 1];
        if (isLong)
            rowEdges = [0, 0.12f / length, BeltToKnee / length, 1 - hemWidth / length, 1];

        Cloth(columnEdges, rowEdges, (across, down) => PointAt(across, down, inset: 0), PaintAt);
        Cloth(
            EvenSteps(columns),
            [.. rowEdges[(isClosed ? ^3 : 0)..^2], 1],
            (across, down) => PointAt(across, down, inset: -0.006f),
            (_, _) => paint * 0.5f,
            isInnerSide: true
        );

        Paint PaintAt(float across, float down)
        {
            bool isBorder = down > rowEdges[^2] || across < borderShare || across > 1 - borderShare;
            return isBorder ? hem : paint;
        }

        ClothPoint PointAt(float across, float down, float inset)
        {
            float degrees = float.Lerp(from, to, across);
            float drop = down * (length - point * Math.Abs(across * 2 - 1));
            float foldDepth = hasFolds && columns > 2 ? MathF.Cos(across * columns * MathF.PI) * drop : 0;
            float clearance = 0.016f + layer + inset + drop * flare + foldDepth * 0.025f;
            var ring = TrunkRing(Math.Max(BeltHeight - drop, lowestTrunkRing), clearance) with
            {
                Squareness = 2.3f + drop * 0.7f,
            };
            return new(
                ring.PointAt(degrees) with
                {
                    Y = BeltHeight - drop,
                },
                SkirtBinding(Direction(isNarrowFrontPanel ? 90 : degrees), drop),
                Shade: 0.95f + foldDepth * 0.2f
            );
        }
    }

    public void Cape(Palette palette, float length, float width, Func<float, float> shorteningAt, Paint? hem = null)
    {
        const float top = 1.45f;
        float[] rowEdges = [0, 0.07f / length, 0.36f, 0.66f, 1 - 0.05f / length, 1];
        float[] columnEdges = hem == null ? EvenSteps(8) : [0, 0.035f, .. EvenSteps(8)[1..^1], 0.965f, 1];
        Cloth(
            columnEdges,
            rowEdges,
            (across, down) => PointAt(across, down, inset: 0),
            (across, down) =>
                down > rowEdges[^2] || across is < 0.035f or > 0.965f ? hem ?? palette.Cloth * 0.8f : palette.Cloth
        );
        Cloth(
            EvenSteps(8),
            rowEdges: [.. rowEdges[1..^2], 1],
            (across, down) => PointAt(across, down, inset: 0.008f),
            (_, _) => palette.Lining,
            isInnerSide: true
        );

        ClothPoint PointAt(float across, float down, float inset)
        {
            float side = across * 2 - 1;
            float drop = down * (length - shorteningAt(side) * down);
            float foldDepth = MathF.Cos(across * 8 * MathF.PI) * Math.Min(drop, 0.6f);
            float curve = foldDepth * 0.05f - side * side * (0.02f + drop * 0.13f);
            float behind = down == 0 ? 0.1f * bodyShape.Chest : 0.135f * bodyShape.Chest + 0.03f + drop * 0.2f + curve;
            float halfWidth = down == 0 ? 0.11f : float.Lerp(0.17f * bodyShape.Chest, width, MathF.Pow(down, 0.8f));
            var binding =
                drop < 0.25f ? skeleton.Blend("chest", "cape_1", Ramp(drop, from: 0.03f, to: 0.2f))
                : drop < 0.6f ? skeleton.Blend("cape_1", "cape_2", Ramp(drop, from: 0.28f, to: 0.52f))
                : skeleton.Blend("cape_2", "cape_3", Ramp(drop, from: 0.65f, to: 0.9f));
            return new(new(side * halfWidth, top - drop, inset - behind), binding, 0.92f + foldDepth * 0.26f);
        }
    }

    public void Scarf(Paint paint, float fullness = 0.04f)
    {
        Ring Roll(float height, float clearance) =>
            new(
                Centre: new(0, height, -0.005f),
                Side: 0.095f * bodyShape.Chest + clearance * 1.25f,
                Front: 0.085f * bodyShape.Chest + clearance,
                Back: 0.09f * bodyShape.Chest + clearance
            )
            {
                Turn = Turns.Euler(10),
                Binding = skeleton["chest"],
            };
        WrapAround(
            Roll,
            sides: 10,
            (At: 1.39f, Clearance: fullness + 0.01f, paint),
            (At: 1.44f, Clearance: fullness + 0.022f, paint),
            (At: 1.49f, Clearance: fullness * 0.5f, paint),
            (At: 1.505f, Clearance: -0.04f, paint)
        );
    }

    /// <param name="degrees">
    /// Position around the belt: 0 is the right side of the body, 90 the front, and 180 the left side.
    /// </param>
    public void Pouch(float degrees, Paint paint, float size = 1)
    {
        var centre = TrunkRing(height: 0.94f, clearance: 0.05f).PointAt(degrees);
        Shape
            .With(paint, skeleton["hips"])
            .Ball(
                centre,
                radii: new Vector3(0.052f, 0.06f, 0.04f) * size,
                sides: 6,
                bands: 3,
                turn: Turns.Euler(0, 90 - degrees),
                squareness: 3
            );
    }

    /// <summary>
    /// Returns the bones that move a point of a skirt. On the left and right, the skirt moves with the legs. At the
    /// front and back, it has its own bones.
    /// </summary>
    /// <param name="direction">Horizontal direction from the middle of the body to the point.</param>
    private Binding SkirtBinding(Vector3 direction, float metresBelowBelt)
    {
        float knee = Ramp(metresBelowBelt, BeltToKnee, BeltToKnee + 0.14f);
        string side = direction.X > 0 ? "_r" : "_l";
        if (Math.Abs(direction.Z) <= 0.45f)
        {
            return metresBelowBelt <= BeltToKnee
                ? skeleton.Blend("hips", $"thigh{side}", Ramp(metresBelowBelt, from: 0, to: 0.3f))
                : skeleton.Blend($"thigh{side}", $"shin{side}", knee * 0.6f);
        }

        string cloth = direction.Z > 0 ? "apron" : "train";
        float waist = Ramp(metresBelowBelt, from: 0, to: 0.12f);
        float aside = Ramp(Math.Abs(direction.X), from: 0, to: 0.5f);
        if (aside is > 0.01f and < 0.99f && waist > 0.5f)
        {
            string part = knee > 0.5f ? "_2" : "_1";
            return skeleton.Blend(cloth + part, cloth + part + side, aside);
        }

        string strip = aside < 0.5f ? "" : side;
        return metresBelowBelt <= BeltToKnee
            ? skeleton.Blend("hips", $"{cloth}_1{strip}", waist)
            : skeleton.Blend($"{cloth}_1{strip}", $"{cloth}_2{strip}", knee);
    }
}
