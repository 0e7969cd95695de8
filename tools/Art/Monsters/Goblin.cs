/*
 * Dresses and arms the Goblin on top of the shared GoblinBody, which supplies the body and the
 * basic moves. ModelBody builds the figure first, then adds clothing and hangs Crest,
 * ShoulderPlate and Cleaver on their bones, each modelled in coordinates measured from its bone.
 * Attacks and AttackMotions describe the same four blows in the same order, one giving the effect
 * and the other the movement, so they have to be edited together.
 */
namespace Orvane.Art.Monsters;

internal sealed class Goblin() : GoblinBody("goblin", GoblinBones())
{
    private static readonly Paint Skin = 0x58982E;
    private static readonly Paint Red = 0xBE2A1E;

    protected override float StoopDegrees => 16;

    protected override Pose RestingHands =>
        Pose
            .Rest.RightHand(0.42f, -0.55f, 0.36f, pitch: -42, yaw: 18)
            .LeftHand(-0.42f, -0.62f, 0.3f, pitch: -35, yaw: 20);

    /// <summary>
    /// The cleaver's blade ends at Z 69 and this trail at 0.75, in a unit a hundred times larger,
    /// so it runs just past the tip. A longer blade needs a longer trail.
    /// </summary>
    protected override WeaponTrail[] Trails => [new("weapon", From: 0, To: 0.75f, Colour: "#FFE2B0")];

    protected override Attack[] Attacks =>
        [
            BasicAttack(reach: 1.6f, roll: 70),
            BasicAttack(reach: 1.6f, roll: 10),
            new(Zone.Ahead(distance: 0.8f, radius: 1.1f), HitReaction.KnockDown, EffectLayers.Shock)
            {
                HasWarning = true,
            },
            new(Zone.Around(2.2f), HitReaction.KnockDown, EffectLayers.Whirl)
            {
                HasWarning = true,
                Sound = "skill_whirl",
            },
        ];

    /// <summary>
    /// Dividing by the distance keeps each foot down for the same 0.44 of travel: a distance of 1.1
    /// gives a share of 0.4.
    /// </summary>
    protected override Pose GaitPose(float phase, float distance) =>
        WalkingPose(phase, distance, groundShare: 0.44f / distance, lean: 12, waddle: 9, armSwing: 0.42f);

    protected override Motion[] AttackMotions() =>
        [
            Chop("attack", durationFactor: 1),
            Sweep("attack_1", durationFactor: 1),
            LeapingSmash("skill", durationFactor: 1, height: 0.7f, effect: "fx_dust"),
            Whirl("skill_1", durationFactor: 1.3f),
        ];

    protected override void ModelBody()
    {
        ModelGoblin(Skin, belly: 0xA8BC58);
        Belt();
        AttachTo("head", Crest);
        With(Red, "hips");
        TornCloth(left: new(-10, 50, 12), right: new(10, 50, 12), fall: new(0, -22, 5), bulge: new(0, 0, 2.5f));
        TornCloth(left: new(-13, 50, -10), right: new(13, 50, -10), fall: new(0, -23, -6), bulge: new(0, 0, -3));
        BothSides(() => Bracer(Leather, from: 1.45f, to: 1.95f, radius: 7, endRadius: 5.6f));
        // A strap slung across the body. Rolling the rings by 48 degrees lifts one side and drops
        // the other by about 19, so it runs from near 50 up to 94 in height. It is tied to both
        // hips and chest to bend with the trunk.
        AlongBones(["hips", "chest"], softness: 10, () =>
            With(Leather * 0.8f)
                .Loft(
                    rings:
                    [
                        CrossSection(69.5f, 0.6f, side: 25.5f, front: 16.2f, back: 14.6f) with
                        {
                            Turn = Turns.Euler(pitch: 0, yaw: 0, roll: -48),
                        },
                        CrossSection(75.5f, 0.6f, side: 25.5f, front: 15.4f, back: 15.2f) with
                        {
                            Turn = Turns.Euler(pitch: 0, yaw: 0, roll: -48),
                        },
                    ],
                    sides: 10,
                    capFirst: false,
                    capLast: false
                )
        );
        AttachTo("arm_l", ShoulderPlate);
        AttachTo("weapon", Cleaver);
    }

    private void Crest()
    {
        // Fans the tufts over the skull from front to back, at 28, -1, -30, -59 and -88 degrees
        // from upright. Their lengths are 19, 21, 21, 19 and 17, tallest near the crown, and each
        // tip is swept back by 10.
        for (int tuft = 0; tuft < 5; tuft++)
        {
            var outwards = Vector3.Transform(Vector3.UnitY, Turns.Euler(28 - tuft * 29));
            var back = Vector3.Transform(-Vector3.UnitZ, Turns.Euler(28 - tuft * 29));
            var root = new Vector3(0, 21, 0) + outwards * 13;
            With(Red * 0.75f);
            Leaf(
                root,
                bend: root + outwards * 13,
                tip: root + outwards * (22 - Math.Abs(tuft - 1.5f) * 2) + back * 10,
                width: 4.4f,
                thickness: 6.5f,
                front: back,
                tipPaint: 0xF0602A
            );
        }
    }

    private void ShoulderPlate() =>
        Body.AddPlaced(position: new(-1.5f, 0, 0), turn: Turns.Euler(pitch: 0, yaw: 0, roll: 30), scale: 1, () =>
        {
            With(Iron * 0.7f)
                .Loft(
                    [
                        CrossSection(-3, 0, side: 12, front: 12, back: 12),
                        CrossSection(0, 0, side: 11.4f, front: 11.4f, back: 11.4f),
                    ],
                    sides: 8
                );
            With(Iron).Ball(Vector3.Zero, radii: new(10.5f, 9, 10.5f), sides: 8, bands: 2, lowest: 0);
            With(Ivory);
            // Squaring the index treats both outer spikes alike: they stand 2 lower and rise 8
            // instead of 11, and lean apart along z. The negative x points outwards, as this is
            // the left arm.
            for (int spike = -1; spike <= 1; spike++)
            {
                Thorn(
                    root: new(-2, 6 - spike * spike * 2, spike * 5.5f),
                    direction: new(-3, 11 - spike * spike * 3, spike * 4),
                    radius: 2.8f,
                    sides: 4
                );
            }
        });

    private void Cleaver()
    {
        With(Leather * 0.7f).Rod(from: new(0, 0, -11), to: new(0, 0, 14), radius: 2.2f, sides: 5);
        With(Gold).Ball(centre: new(0, 0, -12), radii: new(3.4f), sides: 5, bands: 3);
        With(Iron * 0.7f).Box(new(0, -1, 11), new(5, 12, 3.5f));
        // The outline runs from the guard to the tip. Below drops from 12.5 to 8.5 and jumps to
        // 13.5 around Z 38, which cuts a notch in the edge, and the final zeros close the blade to
        // a point.
        Blade(
            paint: Steel * 0.86f,
            thickness: 2,
            (Z: 12, Above: 3, Below: 6),
            (Z: 28, Above: 4, Below: 11),
            (Z: 36, Above: 4.4f, Below: 12.5f),
            (Z: 38, Above: 4.5f, Below: 8.5f),
            (Z: 41, Above: 4.7f, Below: 13.5f),
            (Z: 58, Above: 7, Below: 16),
            (Z: 68, Above: 11, Below: 3),
            (Z: 69, Above: 0, Below: 0)
        );
    }
}
