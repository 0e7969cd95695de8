namespace Orvane.Art.Monsters;

internal abstract class GoblinBody(string name, Skeleton bones) : Biped(name, bones, shadowRadius: 0.5f)
{
    private static readonly Paint Flush = 0xE58A6A;

    private static readonly BipedBuild Build = new(
        Chest: new(0, 68, 0),
        Head: new(0, 89, 5),
        Jaw: new(0, 98, 5),
        Arm: [new(18, 83, 0), new(26, 63, -2), new(30, 43, 1), new(31, 36, 2)],
        Leg: [new(9, 51, 0), new(12, 29, 3), new(13, 7, 0)],
        NamePlateHeight: 142
    );

    protected override float GaitSeconds => 0.46f;

    protected static Skeleton GoblinBones() =>
        Build
            .CreateSkeleton()
            .AddJoint("ear_r", "head", new(17, 109, 4))
            .AddChain(new BoneChain(["ear_r"], new(0.46f, 1.2f, -0.06f)) { Stiffness = 420, Drag = 9 });

    protected void ModelGoblin(Paint skin, Paint belly)
    {
        With(skin);
        AlongBones(["hips", "chest"], softness: 10, () =>
            Body.Loft(
                [
                    CrossSection(43, 0, side: 9, front: 7, back: 8),
                    CrossSection(50, 0, side: 15, front: 13, back: 12),
                    CrossSection(59, 1, side: 16.5f, front: 16, back: 12),
                    CrossSection(69, 1, side: 15, front: 13, back: 12),
                    CrossSection(79, 0, side: 18, front: 12, back: 14),
                    CrossSection(87, 1, side: 14, front: 8, back: 11),
                    CrossSection(94, 5, side: 6, front: 6, back: 6),
                ],
                sides: 10
            )
        );
        Spray(belly, new(0, 63, 16), new(15, 22, 12));
        BothSides(() =>
        {
            With(skin);
            Arm(sides: 6, 7, 5.4f, 4.2f, 5.8f, 4.2f);
            Leg(sides: 6, 8, 7, 4.8f, 5.6f, 3.8f);
            Fist(skin, size: 6.6f);
            Foot(skin: skin * 0.88f, width: 7, length: 12, claws: Ivory);
        });
        AttachTo("head", () => Head(skin, belly));
    }

    protected void Belt()
    {
        With(Leather, "hips")
            .Loft(
                [
                    CrossSection(48, 0, side: 16, front: 14, back: 13, paint: Leather * 0.7f),
                    CrossSection(55, 0.5f, side: 17.6f, front: 16.5f, back: 13.4f),
                ],
                sides: 10
            );
        With(Gold).Box(new(0, 51.5f, 15.5f), new(8, 7, 2.5f), Turns.Euler(14));
    }

    private void Head(Paint skin, Paint chin)
    {
        With(skin)
            .Loft(
                [
                    CrossSection(7, 4, side: 13, front: 13, back: 8),
                    CrossSection(11, 3, side: 18.5f, front: 16, back: 13),
                    CrossSection(17, 2, side: 19.5f, front: 16, back: 16),
                    CrossSection(24, 1, side: 18.5f, front: 16.5f, back: 17),
                    CrossSection(31, 0, side: 16, front: 14.5f, back: 16),
                    CrossSection(36, 0, side: 10, front: 9, back: 11),
                    CrossSection(38, 0, side: 0, front: 0, back: 0),
                ],
                sides: 12
            );
        Spray(skin * 0.72f, new(0, 34, -8), new(24, 16, 24));
        BothSides(() =>
        {
            Eye(
                FrontPoint(8.6f, 21.5f),
                size: 5,
                iris: Paint.Glowing(rgb: 0xFFD83A, glow: 0.35f),
                brow: skin * 0.62f,
                outwards: 22
            );
            With(Ivory);
            Thorn(new(3, 10.5f, 18), new(0, -4, 0.5f), radius: 2);
            With(skin, "ear_r");
            Leaf(
                root: new(15, 19, 0),
                bend: new(30, 19, -3),
                tip: new(48, 32, -11),
                width: 9,
                thickness: 3,
                front: new(0.2f, 0.3f, 1),
                tipPaint: skin * 0.85f,
                sides: 6
            );
            With(Flush);
            Leaf(
                root: new(18, 19, 1.6f),
                bend: new(30, 19.4f, -0.6f),
                tip: new(42, 28.4f, -6.6f),
                width: 6.4f,
                thickness: 2.4f,
                front: new(0.2f, 0.3f, 1)
            );
            Body.Binding = Bones["head"];
        });
        With(skin * 1.05f, "head");
        Leaf(
            root: new(0, 20, 14),
            bend: new(0, 20, 28),
            tip: new(0, 11, 33),
            width: 4.8f,
            thickness: 4.6f,
            front: Vector3.UnitY,
            tipPaint: Flush,
            sides: 6
        );
        With(Gullet).Ball(centre: new(0, 7, 6), radii: new(14, 5, 12), sides: 8, bands: 2);
        With(skin, "jaw")
            .Loft(
                [
                    CrossSection(-3, 7, side: 6, front: 7, back: 6, paint: chin),
                    CrossSection(0, 5, side: 13, front: 14, back: 10, paint: chin),
                    CrossSection(5.5f, 4, side: 17.5f, front: 17.5f, back: 11),
                    CrossSection(6, 4, side: 15, front: 15, back: 9, paint: Gullet),
                ],
                sides: 10
            );
        BothSides(() =>
        {
            With(Ivory);
            Thorn(root: new(10, 5, 17), direction: new(1.6f, 9.5f, 1.6f), radius: 2.8f, sides: 4);
            Thorn(new(5.6f, 5, 19), new(0, 4.4f, 0.6f), radius: 2);
            Thorn(new(14, 5, 12.5f), new(1, 5, 0.6f), radius: 2);
        });
    }
}
