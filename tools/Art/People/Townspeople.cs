/*
 * Builds the models and motions of townspeople as Figure objects. The functions in All each yield
 * one person, and CreatePerson is the shared way to make one: it derives the skeleton from the
 * body shape, models the head, hands the modeller to a dress callback, adjusts the colours and
 * then adds the motions. AddClothes and AddApron return nothing; they add their pieces to the
 * modeller passed in, so they suit such a callback.
 */
namespace Orvane.Art.People;

internal static partial class Townspeople
{
    private static readonly Palette SimpleClothes = new(
        Palette.Ivory,
        Under: 0x4A4038,
        Metal: Palette.Iron,
        Trim: Palette.Bronze,
        Leather: 0x64402A,
        Glow: Palette.Bronze
    );

    /// <summary>
    /// Holds the creators themselves, not their results, so listing them builds nothing; a figure
    /// is modelled when a caller invokes its entry.
    /// </summary>
    public static IEnumerable<Func<Figure>> All =>
        [
            CreateSmith,
            CreateMerchant,
            CreateCaptain,
            CreateInnkeeper,
            CreateSage,
            CreateHerald,
            CreateScout,
            CreateWarden,
        ];

    /// <summary>
    /// The puff widens the sleeves in full and the trousers by half, so the default 0.012 gives the
    /// trousers 0.006. Forearms have a paint of their own, which lets sleeves end in bare skin or
    /// in cloth.
    /// </summary>
    private static void AddClothes(
        PersonModeller modeller,
        Palette palette,
        Paint forearms,
        Paint hands,
        float puff = 0.012f
    )
    {
        modeller.Tunic(palette.Cloth, palette.Under, palette.Cloth * 0.8f);
        modeller.Sleeves(palette.Cloth, forearms, puff);
        modeller.Trousers(palette.Under, puff * 0.5f);
        modeller.Belt(palette);
        modeller.Fist(hands);
        modeller.OpenHand(hands);
        modeller.BothSides(() =>
            modeller.Boot(
                top: 1.3f,
                paint: palette.Leather,
                rim: palette.Leather * 1.3f,
                toe: palette.Leather * 0.8f,
                flare: 0.018f
            )
        );
    }

    private static void AddApron(PersonModeller modeller, Paint paint, Paint hem)
    {
        // The angles spread evenly about 90: from 60 to 120 where v is 0, and from 38 to 142 where
        // v is 1.
        modeller.FlatPatch(paint, clearance: 0.012f, columns: 4, top: 1.35f, bottom: 1.03f, (u, v) =>
            90 + (u * 2 - 1) * float.Lerp(30, 52, v)
        );
        // The straps overlap the bib between heights 1.33 and 1.35, and their larger clearance
        // keeps the two surfaces 0.003 apart there. At v = 1 a strap starts at angle 60, the bib's
        // edge at v = 0.
        modeller.BothSides(() =>
            modeller.FlatPatch(hem, clearance: 0.015f, columns: 1, top: 1.45f, bottom: 1.33f, (u, v) =>
                float.Lerp(48, 60, v) + u * 12
            )
        );
        modeller.Skirt(from: 25, to: 155, length: 0.56f, paint, hem, flare: 0.2f, layer: 0.008f);
    }

    private static Figure CreatePerson(
        string name,
        BodyShape bodyShape,
        FaceFeatures face,
        Pose holdingTool,
        Pose usingTool,
        Action<PersonModeller> dress
    )
    {
        var figure = new Figure($"npc_{name}", bodyShape.CreateSkeleton()) { ShadowRadius = 0.55f };
        var modeller = new PersonModeller(figure.Body, figure.Skeleton, bodyShape);
        modeller.Head(face, figure.Decals);
        dress(modeller);
        // Takes the whole figure, so it comes after the head and the clothes have been added.
        PersonModeller.AdjustColours(figure);

        var stance = PersonPoses.StandingUpright.With(holdingTool);
        var motions = new PersonMotions(stance, holdingTool);
        // Sitting starts from the tool pose rather than from the upright stance, with the left
        // hand moved.
        var seated = PersonMotions.Seated(holdingTool.LeftHand(0.1f, -0.72f, 0.5f));
        var halfRaised = stance.LeftHand(-0.3f, -0.3f, 0.45f, pitch: -90, yaw: -45);
        // Outwards swings the hand about a middle position: 1 puts it at x = -0.59 and -1 at x =
        // -0.33. The emote alternates between them, and its 0.6 makes a smaller last swing before
        // the arm drops.
        Pose Waving(float outwards) =>
            stance
                .TurnHead(nod: 0, turn: -6, tilt: 6)
                .LeftHand(-0.46f - outwards * 0.13f, 0.16f, 0.26f, pitch: -175 - outwards * 14, yaw: -90)
                .Swivel("hand_l", degrees: 35);
        // The one-off motions here that list their own keyframes end in the stance, the pose that
        // idle breathes from, so a change to the stance carries through to them.
        figure.Motions.AddRange(
            PersonMotions.Breathing("idle", stance),
            motions.Walk("move"),
            motions.Run("dash"),
            new Motion("emote", stance)
                .Keyframe(0.2f, halfRaised)
                .Keyframe(0.4f, Waving(1))
                .Keyframe(0.6f, Waving(-1))
                .Keyframe(0.8f, Waving(1))
                .Keyframe(1, Waving(-1))
                .Keyframe(1.2f, Waving(0.6f))
                .Keyframe(1.45f, halfRaised)
                .Keyframe(1.75f, stance)
                .Event(0.3f, "Speech()"),
            PersonMotions.Gesture(
                "ui_action",
                from: stance,
                dip: stance.BendTrunk(bow: 6, twist: 8, sink: 0.04f),
                heldPose: stance.With(usingTool),
                holdSeconds: 0.8f
            ),
            PersonMotions.Breathing("ui_sit", seated),
            PersonMotions.Gesture(
                "ui_sit_action",
                from: seated,
                dip: seated.TurnHead(nod: 6, turn: 20),
                heldPose: seated.TurnHead(nod: 0, turn: -25),
                holdSeconds: 0.6f
            ),
            new Motion("spawn", stance.BendTrunk(bow: 25, twist: 0, sink: 0.2f)).Keyframe(0.5f, stance, Ease.Overshoot),
            new Motion("dodge", stance)
                .Keyframe(
                    0.15f,
                    stance
                        .BendTrunk(bow: 40, twist: 20, sink: 0.3f)
                        .TurnHead(30)
                        .LeftHand(0, 0.6f, 0.5f, pitch: -130)
                        .CloseEyes(),
                    Ease.Out
                )
                .Keyframe(0.65f, stance),
            motions
                .WeaponAttack(
                    "attack",
                    windUpSeconds: 0.3f,
                    windUp: stance.BendTrunk(bow: -10, twist: 35, sink: 0.04f).RightHand(0.5f, 0.6f, 0.2f, pitch: -120),
                    contact: stance.BendTrunk(bow: 14, twist: -10, sink: 0.08f).SwingRight(pitch: -50, yaw: 0),
                    followThrough: stance.BendTrunk(bow: 24, twist: -25, sink: 0.1f).SwingRight(pitch: -15, yaw: -10),
                    recoverySeconds: 0.35f
                )
                .WithSwingSounds("swing_1"),
            motions.Walk("ui_enter", stepsPerFoot: 2),
            motions.Flinch(),
            motions.Die(),
            motions.Die().HoldLastPose("dead")
        );
        figure.Motions.AddRange(motions.HeavyHitReactions());
        return figure;
    }
}
