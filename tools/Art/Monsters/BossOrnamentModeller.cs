/*
 * Decorates a monster with one ornament per call of Add, built from spikes, cloth, leaves or balls
 * in proportion to a body part. Points come either from At, which scales all axes by the mean half
 * size, or from a product with halfSize, which follows the part's own shape. AddGlowingSpike gives
 * spikes a tip in the glow colour. Most ornaments are modelled on one side inside AddMirrored; the
 * crown, the halo and the mantle's cloth span the middle and are built whole. Paint set by With
 * lasts until the next With, so it is set just before the shapes that need it.
 */
using static Orvane.Art.Monsters.Monster;

namespace Orvane.Art.Monsters;

/// <param name="halfSize">
/// Half the width, height and depth, in centimetres, of the body part that gets the ornament, such as the head.
/// </param>
internal sealed class BossOrnamentModeller(Monster monster, Vector3 halfSize, Paint bodyColour, Paint glowColour)
{
    /// <summary>
    /// For a halfSize of (6, 9, 9) this is 8, so At(0, 0.75f, -0.15f) lies 6 up and 1.2 back.
    /// </summary>
    private readonly float size = (halfSize.X + halfSize.Y + halfSize.Z) / 3;

    /// <summary>
    /// A value without a case adds nothing and raises no error, so a new ornament needs its own
    /// case here.
    /// </summary>
    public void Add(BossOrnament ornament)
    {
        switch (ornament)
        {
            case BossOrnament.Crown:
                AddCrown();
                break;
            case BossOrnament.Horns:
                // The bend lies farther out than the tip, 2.5 against 1.9, so the horn first goes
                // sideways and then curls up and inwards.
                monster.Body.AddMirrored(() =>
                    AddGlowingSpike(
                        Ink,
                        At(0.6f, 0.4f, -0.2f),
                        At(2.5f, 0.5f, -0.4f),
                        At(1.9f, 2.5f, 0.4f),
                        width: 0.42f
                    )
                );
                break;
            case BossOrnament.Antlers:
                AddAntlers();
                break;
            case BossOrnament.Halo:
                AddHalo();
                break;
            case BossOrnament.Spines:
                AddSpines();
                break;
            case BossOrnament.Wings:
                AddWings();
                break;
            case BossOrnament.Mantle:
                AddMantle();
                break;
            case BossOrnament.Sacs:
                AddSacs();
                break;
            case BossOrnament.Banner:
                AddBanners();
                break;
        }
    }

    private static Vector3 HorizontalDirection(float degrees) =>
        Vector3.Transform(Vector3.UnitZ, Turns.Euler(pitch: 0, yaw: degrees));

    private Vector3 At(float x, float y, float z) => new Vector3(x, y, z) * size;

    /// <summary>
    /// Only the width is multiplied by size here; the three points must be scaled already.
    /// </summary>
    private void AddGlowingSpike(Paint paint, Vector3 root, Vector3 bend, Vector3 tip, float width) =>
        monster.With(paint).Spike(root, bend, tip, width * size, width * size, tipPaint: glowColour, sides: 4);

    private void AddCrown()
    {
        // Goes with the step of 60 degrees below, since 6 times 60 is a full circle. Change both
        // together.
        const int spikes = 6;
        var bottom = RoundSection(At(0, 0.75f, -0.15f), size * 0.78f);
        // Wider than the bottom ring, so the crown flares upwards.
        var top = RoundSection(At(0, 1.1f, -0.15f), size * 0.86f);
        monster.With(Gold).Loft([bottom, top], sides: 8, capLast: false);
        for (int spike = 0; spike < spikes; spike++)
        {
            // Spike 0 is at the front of the crown, and is the longest.
            var outwards = HorizontalDirection(spike * 60);
            // Slightly below the top edge and inside its radius of 0.86, so that the spikes grow
            // out of the band.
            var root = At(0, 1.05f, -0.15f) + outwards * size * 0.72f;
            var tip = root + At(0, spike == 0 ? 1.2f : 0.8f, 0) + outwards * size / 4;
            AddGlowingSpike(Gold, root, root + At(0, 0.4f, 0), tip, width: 0.2f);
        }
    }

    private void AddAntlers() =>
        monster.Body.AddMirrored(() =>
        {
            AddGlowingSpike(Ivory, At(0.4f, 0.6f, -0.4f), At(1.3f, 1.8f, -0.9f), At(2.3f, 3.4f, -1.3f), width: 0.24f);
            // This branch and the next start close to the path of the main beam above, so moving
            // the beam means moving their roots as well.
            AddGlowingSpike(Ivory, At(1, 1.45f, -0.75f), At(0.9f, 2.2f, -0.2f), At(0.7f, 2.9f, 0.2f), width: 0.16f);
            AddGlowingSpike(Ivory, At(1.5f, 2.1f, -0.95f), At(2.3f, 2.1f, -0.6f), At(3, 2.5f, -0.3f), width: 0.15f);
        });

    private void AddHalo()
    {
        var middle = At(0, 0.3f, -1.2f);
        // Nine rays, 28 degrees apart, run from -112 to 112 degrees and leave a gap of 136 degrees
        // at the bottom.
        for (int ray = -4; ray <= 4; ray++)
        {
            // Its length is size, not 1, so the factors below are already in units of size.
            var direction = Vector3.Transform(At(0, 1, 0), Turns.Euler(pitch: 0, yaw: 0, roll: ray * 28));
            // Even rays are the long ones, among them the middle and both ends. The comparison
            // with 0 also works for negative rays, where an odd remainder is -1.
            float length = ray % 2 == 0 ? 3.3f : 2.7f;
            AddGlowingSpike(
                Gold,
                middle + direction * 1.7f,
                middle + direction * 2.1f,
                middle + direction * length,
                width: 0.24f
            );
        }
    }

    private void AddSpines()
    {
        for (int spine = 0; spine < 3; spine++)
        {
            // The roots step backwards from 0.1 to -0.74 of the half depth, while the length
            // factor shrinks from 1.25 to 1.03 and 0.81.
            var root = new Vector3(0.45f, 0.75f, 0.1f - spine * 0.42f) * halfSize;
            float length = 1.25f - spine * 0.22f;
            var bend = root + At(0.3f, 0.5f, -0.2f) * length;
            var tip = root + At(0.7f, 1.2f, -0.5f) * length;
            monster.Body.AddMirrored(() => AddGlowingSpike(bodyColour, root, bend, tip, width: 0.24f));
        }
    }

    private void AddWings()
    {
        var root = new Vector3(0.4f, 0.4f, -0.7f) * halfSize;
        for (int feather = 0; feather < 4; feather++)
        {
            // The feathers fan out from 32 to 92 degrees off vertical, so the last one points just
            // below level. Their upward reach before turning falls from 4.2 to 3.
            var direction = Vector3.Transform(
                At(0, 4.2f - feather * 0.4f, -0.8f),
                Turns.Euler(pitch: 0, yaw: 0, roll: -32 - feather * 20)
            );
            var tip = root + direction;
            // Raised above the midpoint between root and tip, so that the feather arches.
            var bend = (root + tip) / 2 + At(0, 0.5f, 0);
            monster.With(bodyColour * 0.5f);
            monster.Body.AddMirrored(() =>
                monster.Leaf(root, bend, tip, size * 0.5f, size * 0.1f, front: Vector3.UnitZ, tipPaint: glowColour)
            );
        }
    }

    private void AddMantle()
    {
        // Has to precede the cloth, which takes no paint of its own. The spikes afterwards switch
        // to Iron themselves.
        monster.With(bodyColour * 0.6f);
        monster.TornCloth(
            left: new Vector3(-1.3f, 0.9f, -0.9f) * halfSize,
            right: new Vector3(1.3f, 0.9f, -0.9f) * halfSize,
            fall: At(0, -4.4f, -0.9f),
            bulge: At(0, 0, -0.4f),
            tatters: 3,
            spread: 1.5f
        );
        // The root follows the width of the body part, while the bend and tip follow the mean
        // size.
        monster.Body.AddMirrored(() =>
            AddGlowingSpike(Iron, halfSize * new Vector3(1.2f, 0.9f, 0), At(2, 1.3f, 0), At(2.5f, 2.4f, 0), width: 0.5f)
        );
    }

    private void AddSacs()
    {
        // As fractions of the half sizes, these points lie about 0.94, 0.96 and 1 from the centre,
        // so on a rounded part the sacs sit at its surface and bulge out.
        Vector3[] positions = [new(0.55f, 0.7f, 0.3f), new(0.8f, 0.35f, -0.4f), new(0.25f, 0.8f, -0.55f)];
        foreach (var position in positions)
        {
            monster.Body.AddMirrored(() =>
                monster.With(glowColour).Ball(position * halfSize, new(size * 0.34f), sides: 6, bands: 3)
            );
        }
    }

    private void AddBanners() =>
        monster.Body.AddMirrored(() =>
        {
            AddGlowingSpike(Wood, At(0.6f, 0, -0.95f), At(0.7f, 1.5f, -1), At(0.8f, 3.3f, -1.05f), width: 0.09f);
            // Needed because the pole has just set the paint to Wood. The cloth's left edge starts
            // at height 2.8, on the pole and a little below its tip at 3.3.
            monster.With(glowColour with { Glow = 0.1f });
            monster.TornCloth(
                left: At(0.78f, 2.8f, -1.05f),
                right: At(1.6f, 2.8f, -1.1f),
                fall: At(0, -1.4f, 0),
                bulge: At(0, 0, -0.1f)
            );
        });
}
