/*
 * Builds low-polygon plants, rocks and crystals as painted geometry around the local origin, with
 * Y up and the ground near 0. The public methods extend Site: they take chance from
 * site.RandomFloat, place points with Polar bearings in degrees plus a height, and add the result
 * to site.Shape. Trees and bushes leave their leaf masses to AddFoliage, which forms a lump in a
 * Shape of its own and then merges it; AddRock works in the same way. Adding or removing a random
 * call shifts the draws for the steps after it.
 */
namespace Orvane.Art.Places;

/// <summary>
/// The two ends of a leaf colour range. AddFoliage blends from Dark to Light as a corner sits
/// higher and more exposed, so Dark has to be the shaded end.
/// </summary>
internal readonly record struct Shades(Paint Dark, Paint Light);

internal static class Plants
{
    public static readonly Shades Green = new(Dark: 0x2C5434, Light: 0x7EA048);
    public static readonly Shades Orange = new(Dark: 0x98442A, Light: 0xE0903C);
    public static readonly Shades Golden = new(Dark: 0x7C5A26, Light: 0xD0A844);
    public static readonly Shades Blossom = new(Dark: 0xA4506A, Light: 0xE8A8B4);

    private static readonly Paint Bark = 0x6B4A34;

    /// <param name="isFar">True if players never come close. The tree then has fewer triangles.</param>
    public static void AddTree(this Site site, Shades leaves, bool isFar = false)
    {
        // Integer division sets the far leaf counts: 44 becomes 11 and 34 becomes 8. Leaves draw
        // random numbers in AddFoliage, so a far tree also makes fewer random calls than a near
        // one.
        int Fewer(int count) => isFar ? count / 4 : count;
        var shape = site.Shape.With(Bark);
        // The trunk's last ring and the foliage share this point, so they stay joined wherever the
        // random offset puts it.
        var crown = Polar(site.RandomFloat(0, 360), 0.35f).AtHeight(3.7f);
        AddTrunkAndBranches(site, shape, crown);
        // This lump sits above the crown's centre but is shaded around that centre with a radius
        // of 1.6, like the six lumps below, so that the seven are lit as one crown.
        site.AddFoliage(
            crown + Up(0.85f),
            radius: 1.2f,
            crown,
            crownRadius: 1.6f,
            leaves,
            sides: isFar ? 7 : 9,
            leaves: Fewer(44)
        );
        // Six lumps stand 60 degrees apart, so a first bearing from 0 to 60 covers one full step
        // and can turn the crown any way.
        foreach (float bearing in EvenBearings(count: 6, first: site.RandomFloat(0, 60)))
        {
            var centre = crown + Polar(bearing, site.RandomFloat(1.1f, 1.4f)).AtHeight(site.RandomFloat(-0.4f, 0.45f));
            site.AddFoliage(
                centre,
                radius: site.RandomFloat(0.78f, 1.05f),
                crown,
                crownRadius: 1.6f,
                leaves,
                sides: isFar ? 6 : 8,
                leaves: Fewer(34)
            );
        }
    }

    /// <summary>
    /// The caller must have set the paint of shape to bark, because the spikes below set none
    /// themselves.
    /// </summary>
    private static void AddTrunkAndBranches(Site site, Shape shape, Vector3 crown)
    {
        var root = new Ring(Up(-0.3f), radius: 0.48f) { Paint = Bark * 0.7f };
        // The third ring moves a third of the crown's X offset the other way, which bends the
        // trunk: a crown at X 0.3 puts it at -0.1. The root ring lies under the ground, so its
        // open edge is hidden.
        shape.Tube(
            [
                root,
                new(Up(0.4f), radius: 0.27f),
                new(new(-crown.X / 3, 1.5f, 0), radius: 0.2f),
                new(crown, radius: 0.12f),
            ],
            sides: 7
        );
        foreach (float bearing in EvenBearings(count: 4, first: site.RandomFloat(0, 90)))
        {
            // Roots leave the trunk at 0.4 and end at -0.12, so their tips disappear into the
            // ground.
            shape.Spike(
                Up(0.4f),
                Polar(bearing, 0.35f).AtHeight(0.08f),
                Polar(bearing, 0.85f).AtHeight(-0.12f),
                width: 0.15f,
                thickness: 0.15f,
                steps: 2
            );
            // Branches are turned 30 degrees from the roots and end at height 3.3, level with the
            // lowest lump centres in AddTree, so they lead into the leaves.
            shape.Spike(
                Up(1.95f),
                Polar(bearing + 30, 0.7f).AtHeight(2.3f),
                Polar(bearing + 30, 1.3f).AtHeight(3.3f),
                width: 0.1f,
                thickness: 0.1f,
                steps: 2
            );
        }
    }

    public static void AddBush(this Site site, Shades leaves, Paint? berries = null)
    {
        foreach (float bearing in EvenBearings(3))
        {
            float radius = site.RandomFloat(0.42f, 0.6f);
            // The centre rises by 0.55 of the radius, less than the lump reaches down, so its
            // underside is sunk in the ground. A radius of 0.5 gives a centre at 0.275 and, with a
            // bulge of 0.5 in AddFoliage, a reach of 0.41.
            var centre = Polar(bearing, 0.4f).AtHeight(radius * 0.55f);
            site.AddFoliage(centre, radius, Up(0.2f), crownRadius: 0.7f, leaves, sides: 7, leaves: 18);
            // Without berries the list is empty and the body does not run, so the fallback to
            // default inside it merely unwraps the nullable paint.
            foreach (float side in berries == null ? [] : EvenBearings(count: 4, bearing))
            {
                site.Shape.With(berries ?? default)
                    .Ball(
                        centre + Polar(side, radius * 0.7f).AtHeight(radius * site.RandomFloat(0.5f, 0.7f)),
                        new(0.085f),
                        sides: 4,
                        bands: 2
                    );
            }
        }
    }

    public static void AddPine(this Site site, Paint dark, Paint light, Paint? snow = null)
    {
        const int branches = 8;
        var shape = site.Shape;
        // The trunk stops at 1.6, above the centre of the lowest tier's underside at 1.3, so its
        // end is hidden in the needles.
        shape.With(Bark * 0.85f).Rod(Up(-0.4f), Up(1.6f), radius: 0.26f, endRadius: 0.17f);
        for (int tier = 0; tier < 5; tier++)
        {
            float height = 1.1f + tier * 0.95f;
            // The radius falls from 1.75 to 0.59 over the five tiers. An eighth tier would make it
            // negative: 1.75 - 7 * 0.29 = -0.28.
            float radius = 1.75f - tier * 0.29f;
            float first = site.RandomFloat(0, 90);
            var needles = dark.MixedWith(light, 0.15f + tier * 0.12f) with { SwayOrDye = 0.2f };
            // Snow paints the peak and the ring at 0.7 of the radius. The next ring, at 0.76, is
            // back to needle colour, so the change happens in a narrow band.
            var top = (snow ?? needles.MixedWith(light, 0.6f)) with { SwayOrDye = 0.2f };

            (float Reach, float Rise, Paint Paint)[] rows =
            [
                (0, 1.65f, top),
                (0.7f, 0.32f, snow == null ? needles * 1.1f : top),
                (0.76f, 0.2f, needles),
                (1, -0.18f, needles * 1.15f),
                (0, 0.2f, dark * 0.5f),
            ];
            // Rows run from the peak over the rim to the centre of the underside; columns go round
            // the tree, two to a branch.
            shape.Sheet(columns: branches * 2, rows: rows.Length - 1, (column, row) =>
            {
                // Odd columns are pulled in and lifted, which cuts the rim into eight branch tips:
                // at Reach 1 a corner moves to 0.75 of the radius and 0.22 up. At Reach 0 the
                // notch is 0, so the peak and the underside's centre stay single points.
                float notch = column % 2 * rows[row].Reach;
                // A sheet of 16 columns has a closing edge, column 16. The remainder sends it back
                // to the bearing of column 0, so that the tier closes without a crack.
                var spot = Polar(
                    first + column % (branches * 2) * 180f / branches,
                    radius * rows[row].Reach * (1 - notch * 0.25f)
                );
                return shape.VertexAt(spot.AtHeight(height + rows[row].Rise + notch * 0.22f), paint: rows[row].Paint);
            });
        }
    }

    public static void AddDeadTree(this Site site, Paint bark, Paint tips)
    {
        var shape = site.Shape.With(bark);
        shape.Spike(
            Up(-0.3f),
            new(0.7f, 2, 0.2f),
            new(-0.4f, 4.4f, 0),
            width: 0.4f,
            thickness: 0.4f,
            tipPaint: tips,
            steps: 5,
            sides: 6
        );
        foreach (var (index, bearing) in EvenBearings(count: 5, first: site.RandomFloat(0, 70)).Index())
        {
            // The remainder runs 0, 2, 4, 1, 3, so branches in turn start at 1.5, 2.16, 2.82, 1.83
            // and 2.49 instead of climbing like a stair. X and Z follow the side to which the
            // trunk bends.
            var fork = new Vector3(0.22f, 1.5f + index * 2 % 5 * 0.33f, 0.08f);
            var elbow = fork + Polar(bearing, site.RandomFloat(1.1f, 1.6f)).AtHeight(0.3f);
            shape.Spike(
                fork,
                elbow,
                elbow + Polar(bearing + 40, 0.3f).AtHeight(1.3f),
                width: 0.15f,
                thickness: 0.15f,
                tipPaint: tips
            );
            shape.Spike(
                Up(0.45f),
                Polar(bearing, 0.4f).AtHeight(0.1f),
                Polar(bearing, 1).AtHeight(-0.1f),
                width: 0.17f,
                thickness: 0.17f,
                steps: 2
            );
        }
    }

    public static void AddRock(this Site site, float height = 0.8f)
    {
        // Eleven planes that will cut the ball, given by a unit direction and a distance from the
        // centre. ToList is needed: a lazy query would draw new random planes for each corner, and
        // the flat faces would fall apart.
        var cuts = EvenBearings(11)
            .Select(bearing =>
                (
                    Way: Vector3.Normalize(Polar(bearing * 4, 1).AtHeight(site.RandomFloat(-0.1f, 1.6f))),
                    Limit: site.RandomFloat(0.62f, 0.88f)
                )
            )
            .ToList();
        // Moves a point that lies beyond a plane straight back onto it and leaves other points
        // alone. A point 1 along Way with a Limit of 0.7 goes back by 0.3. Cuts act in turn on the
        // result so far.
        Vector3 Chiselled(Vector3 point) =>
            cuts.Aggregate(point, (rest, cut) => rest - cut.Way * MathF.Max(Vector3.Dot(rest, cut.Way) - cut.Limit, 0));

        var rock = new Shape { Faceted = true };
        // Cutting comes before stretching, so that Limit stays a share of the unit ball whatever
        // the height.
        rock.AddChanged(
            () => rock.Ball(Vector3.Zero, Vector3.One, sides: 9, bands: 4, lowest: -35),
            corner =>
                corner with
                {
                    Position = Chiselled(corner.Position) * new Vector3(1.25f, height * 1.2f, 1.05f) + Up(0.12f),
                }
        );
        // Normals are made after the corners have moved, and the cover paint below reads them, so
        // this order matters. The ref lets the loop write to the stored corners.
        foreach (ref var corner in rock.AddMissingNormals().Vertices)
        {
            // Brightness goes from 0.85 at the ground to 1.07 at a Y equal to height, which is a
            // divisor here and must not be 0.
            var stone = site.Palette.Rock * (0.85f + 0.22f * corner.Position.Y / height);
            // Cover gathers on faces that look up: none below a normal Y of 0.6, and 85 percent
            // from 0.85 on.
            corner.Paint = stone.MixedWith(site.Palette.Cover, SmoothStep(0.6f, 0.85f, corner.Normal.Y) * 0.85f);
        }

        site.Shape.Add(rock);
    }

    public static void AddPebbles(this Site site)
    {
        foreach (var (index, bearing) in EvenBearings(4).Index())
        {
            // Later pebbles are smaller and lie further out: the divisor grows from 1 to 3.1 while
            // the distance grows from 0.15 to 0.51.
            var size = new Vector3(1, 0.55f, 0.8f) * 0.27f / (1 + index * 0.7f);
            site.Shape.With(site.Palette.Rock * site.RandomFloat(0.9f, 1.3f))
                .Ball(
                    Polar(bearing, index * 0.12f + 0.15f).AtHeight(0.02f),
                    size,
                    sides: 5,
                    bands: 2,
                    Turns.Euler(pitch: 0, yaw: bearing),
                    lowest: -30
                );
        }
    }

    public static void AddGrass(this Site site, Paint root, Paint tip, float radius, int tufts, float height = 0.3f)
    {
        var shape = site.Shape;
        // Upward normals light the blades like the ground instead of like small walls.
        Vertex LitCorner(Vector3 point, Paint paint) =>
            shape.VertexAt(point, paint: paint) with
            {
                Normal = Vector3.UnitY,
            };
        for (int tuft = 0; tuft < tufts; tuft++)
        {
            // The square root spreads the tufts evenly over the disc. Without it they would crowd
            // at the centre, where a ring of the same width has less area.
            var foot = Polar(site.RandomFloat(0, 360), radius * MathF.Sqrt(site.RandomFloat())).AtHeight(-0.03f);
            foreach (float bearing in EvenBearings(count: 4, first: site.RandomFloat(0, 90)))
            {
                var side = Polar(bearing + 90, 0.04f).AtHeight(0);
                var end =
                    foot
                    + Polar(bearing, height * site.RandomFloat(0.2f, 0.6f))
                        .AtHeight(height * site.RandomFloat(0.6f, 1.25f));
                // The sway is set at the tip, while the two foot corners keep the root paint as
                // given, so the blade bends from its foot.
                shape.Triangle(
                    LitCorner(foot - side, root),
                    LitCorner(end, (tip * site.RandomFloat(0.9f, 1.08f)) with { SwayOrDye = 0.6f }),
                    LitCorner(foot + side, root)
                );
            }
        }
    }

    /// <summary>
    /// The heart is an int because a default value must be a constant, which a number converted to
    /// Paint is not.
    /// </summary>
    public static void AddFlowers(this Site site, Paint petals, int blooms = 6, int heart = 0xF0B030)
    {
        var shape = site.Shape;
        foreach (float bearing in EvenBearings(blooms, first: site.RandomFloat(0, 60)))
        {
            var foot = Polar(bearing, site.RandomFloat(0.1f, 0.45f)).AtHeight(0);
            var head = foot + Up(site.RandomFloat(0.15f, 0.23f));
            foreach (float leaf in EvenBearings(count: 3, bearing))
            {
                shape
                    .With(Green.Dark.MixedWith(Green.Light, site.RandomFloat(0.3f, 0.6f)))
                    .Face(
                        foot,
                        foot + Polar(leaf - 30, 0.15f).AtHeight(0.1f),
                        foot + Polar(leaf, 0.28f).AtHeight(0.11f),
                        foot + Polar(leaf + 30, 0.15f).AtHeight(0.1f)
                    );
            }

            foreach (float petal in EvenBearings(count: 5, bearing))
            {
                // Petals stand 72 degrees apart and span 54, which leaves gaps of 18 between them.
                Vertex RimCorner(float side) =>
                    shape.VertexAt(head + Polar(petal + side, 0.125f).AtHeight(0.02f), paint: petals) with
                    {
                        Normal = Vector3.UnitY,
                    };
                shape.Triangle(
                    shape.VertexAt(head, paint: heart) with
                    {
                        Normal = Vector3.UnitY,
                    },
                    RimCorner(-27),
                    RimCorner(27)
                );
            }
        }
    }

    public static void AddCrystals(this Site site, Paint root, Paint tip, int count = 6)
    {
        site.AddCrystal(height: 2.1f, radius: 0.3f, root, tip);
        foreach (float bearing in EvenBearings(count, first: site.RandomFloat(0, 60)))
        {
            // The crystal is built upright at the origin, then scaled, tilted and moved as a
            // whole. Its length of 2.1 becomes about 0.74 to 1.51, so the upright one in the
            // middle stays the tallest.
            site.Shape.AddPlaced(
                Polar(bearing, 0.25f).AtHeight(-0.1f),
                Turns.Euler(pitch: site.RandomFloat(18, 48), yaw: bearing),
                scale: site.RandomFloat(0.35f, 0.72f),
                () => site.AddCrystal(height: 2.1f, radius: 0.36f, root, tip)
            );
        }
    }

    public static void AddCrystal(this Site site, float height, float radius, Paint root, Paint tip)
    {
        var shape = site.Shape;
        // The rise sets both the height and the blend from root to tip, so the colour follows the
        // height by itself.
        Vertex CornerAt(float bearing, float reach, float rise, float light) =>
            shape.VertexAt(
                Polar(bearing, radius * reach).AtHeight(height * rise),
                paint: (root.MixedWith(tip, rise) * light) with
                {
                    Gloss = 0.8f,
                }
            );
        foreach (var (side, bearing) in EvenBearings(6).Index())
        {
            // The remainder runs 0, 2, 1, 0, 2, 1, which gives 0.58, 1 and 0.79 in turn.
            // Neighbouring sides differ in brightness, the last and the first included, so the
            // edges stay visible.
            float light = 0.58f + side * 5 % 3 * 0.21f;
            float next = bearing + 60;
            shape.Quad(
                CornerAt(bearing, reach: 0.7f, rise: 0, light),
                CornerAt(next, reach: 0.7f, rise: 0, light),
                CornerAt(next, reach: 1, rise: 0.76f, light),
                CornerAt(bearing, reach: 1, rise: 0.76f, light)
            );
            // The sloping cap repeats the upper corners with more light, so it stands out from the
            // side below. At reach 0 the bearing has no effect, and the six caps meet in one
            // point.
            shape.Triangle(
                CornerAt(bearing, reach: 1, rise: 0.76f, light: light * 1.35f),
                CornerAt(next, reach: 1, rise: 0.76f, light: light * 1.35f),
                CornerAt(bearing: 0, reach: 0, rise: 1, light: light * 1.7f)
            );
        }
    }

    public static void AddFoliage(
        this Site site,
        Vector3 centre,
        float radius,
        Vector3 crownCentre,
        float crownRadius,
        Shades paints,
        int sides,
        int leaves = 0
    )
    {
        var lump = new Shape();
        // One seed serves the lump and its leaves, so that the leaves follow the same bulges.
        int seed = (int)site.RandomFloat(0, 1000);
        lump.AddChanged(
            () => lump.Ball(Vector3.Zero, Vector3.One, sides, bands: sides * 6 / 10),
            corner => MoveToSurface(corner, extraLight: 0)
        );
        for (int leaf = 0; leaf < leaves; leaf++)
        {
            // Heights step evenly from nearly 1 to nearly -0.5, which leaves the lowest part bare.
            // With turns of 137.5 degrees, the golden angle, the leaves spread evenly without
            // lining up. With 0 leaves the loop is skipped, and so is the division.
            float height = 1 - 1.5f * (leaf + 0.5f) / leaves;
            var position = Polar(leaf * 137.5f, MathF.Sqrt(1 - height * height)).AtHeight(height);
            float extraLight = site.RandomFloat(0.04f, 0.26f);
            lump.AddChanged(() => AddLeaf(position), corner => MoveToSurface(corner, extraLight));
        }

        site.Shape.Add(lump);

        void AddLeaf(Vector3 position)
        {
            var turn = Turns.Along(position, Polar(site.RandomFloat(0, 360), 0.6f).AtHeight(-1));
            lump.AddPlaced(position, turn, scale: site.RandomFloat(0.26f, 0.38f), () =>
                lump.Face(new(0, -0.05f, -0.7f), new(-0.55f, 0.15f, 0.1f), new(0, 0.32f, 0.9f), new(0.55f, 0.15f, 0.1f))
            );
        }

        Vertex MoveToSurface(Vertex corner, float extraLight)
        {
            // Rounding lets corners that differ by a tiny float error nearly always get the same
            // noise and position, so seams stay closed. Leaf corners may be further than 1 from
            // the centre and so stick out of the lump.
            var direction = Vector3.Round(corner.Position * 1000) / 1000;
            var noisePosition = new Vector2(direction.X + direction.Y * 1.7f, direction.Z - direction.Y);
            float bulge = Noise(noisePosition, size: 0.55f, seed);
            // A bulge of 0.5 gives a factor of exactly 1; more swells the surface and less dents
            // it. The lump is flattened to 0.82 of its height.
            var point = centre + direction * new Vector3(1, 0.82f, 1) * radius * (0.74f + 0.52f * bulge);
            float heightInCrown = SmoothStep(-crownRadius * 0.8f, crownRadius * 1.1f, point.Y - crownCentre.Y);
            // Height in the whole crown counts most, then facing up, then the bulge. The top of a
            // crown with a bulge of 0.5 gets 0.65 + 0.15 = 0.8 before the extra light of a leaf.
            float light = heightInCrown * 0.65f + MathF.Max(direction.Y, 0) * 0.15f + (bulge - 0.5f) * 0.3f;
            // The normal mixes the lump's own direction with the direction from the crown's
            // centre, so that separate lumps are shaded like one round mass.
            return corner with
            {
                Position = point,
                Normal = Vector3.Normalize(direction + (point - crownCentre) / crownRadius * 0.6f),
                Paint = paints.Dark.MixedWith(paints.Light, light + extraLight) with { SwayOrDye = 0.3f },
            };
        }
    }
}
