/*
 * Describes six lands as Country values, chosen by name through Of. Each land starts from a copy
 * of Palette.Fields, changes some colours, and hands over lambdas that make its props (Low, Edge,
 * Tall, Litter) and place its landmarks. Choosing a land therefore models nothing by itself:
 * shapes come only once a lambda is called with a Site, or with a trail whose Site it then uses.
 * MeadowLitter supplies ground cover to all six lands, while Snare, BurntHouse, Logs and Stakes
 * compose larger pieces from the site's simpler ones and its brush.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>The lands of the first chapter's walks, each with what its name promises.</summary>
internal static class FirstWalks
{
    /// <summary>
    /// Wheat, Hollow, Camp and Stones all pass this pair as the third argument of their Country, so
    /// a change here shows in those four. Mill and Wood pass pairs of their own.
    /// </summary>
    private static readonly Shades Brook = new(0x24587C, 0x4C8C9C);

    /// <summary>
    /// A name without an arm of its own, null included, gives the land of Stones instead of an
    /// error. A new walk therefore needs its arm above the last one. Each call builds a fresh
    /// Country.
    /// </summary>
    public static Country Of(string name) =>
        name switch
        {
            "march_wheat" => Wheat(),
            "march_hollow" => Hollow(),
            "march_camp" => Camp(),
            "march_mill" => Mill(),
            "march_wood" => Wood(),
            _ => Stones(),
        };

    private static Country Wheat()
    {
        // The with expression makes a copy, so Palette.Fields stays unchanged for the other lands.
        // A colour not listed, such as Stone here, keeps the value it has in Fields.
        var palette = Palette.Fields with { Cover = 0x8C8440, Cloth = 0xB02A2C };
        // Prop names are distinct within a land, even where one builder serves two groups:
        // site.Sheaf makes both "sheaf" in Low and "edge_sheaf" in Edge. Different lands do reuse
        // names, such as "edge_rock".
        return new(palette, new(0x5C5C38, 0x7C744C), Brook, 1.6f)
        {
            Track = 0x80684C,
            Heart = Heart.Planks,
            Paving = 0.3f,
            Low = site =>
                [
                    site.Prop("sheaf", site.Sheaf),
                    site.Prop("wares", site.Wares),
                    site.Prop("haystack", () => site.At(default, 0, site.Haystack, 0.62f)),
                ],
            Edge = site =>
                [
                    .. site.Props("edge_rock", 2, () => site.At(default, 0, () => site.Rock(), 0.6f)),
                    site.Prop("edge_bush", () => site.Bush(Nature.Green, 0xD8443A)),
                    site.Prop("edge_sheaf", site.Sheaf),
                ],
            Tall = site =>
                [
                    .. site.Props("tree", 2, () => site.Tree(Nature.Golden)),
                    site.Prop("green_tree", () => site.Tree(Nature.Green)),
                ],
            Litter = site => MeadowLitter(site, 0xE8607C, new(0x50582C, 0x8C8848)),
            Landmarks = trail =>
            {
                var site = trail.Site;
                // The first three arguments of Stand are the clearing, the bearing and the
                // distance called beyond in Wood's loop. Bearings of opposite sign lie on opposite
                // sides of zero. Builders that need arguments are wrapped in a lambda; the others
                // are passed as they are.
                trail.Stand(0, -8, 4.2f, () => site.Fence(5), room: 2.5f);
                trail.Stand(0, -48, 2.2f, site.Scarecrow);
                trail.Stand(0, -80, 2.4f, site.Haystack);
                trail.Stand(1, 8, 4.4f, site.Windmill, room: 4.4f, turn: -12);
                trail.Stand(1, 52, 2.4f, site.Cart, turn: 30);
                trail.Stand(2, -18, 2.8f, site.Scarecrow, scale: 1.15f);
                trail.Stand(2, -52, 3, site.Haystack, scale: 1.2f);
                trail.Stand(2, 48, 3.2f, site.Cart, turn: -40);

                // Behind the last clearing: further south its roof would come between the camera and the way.
                trail.Stand(2, 14, 4.6f, () => site.House(5.5f, 1, 0xD6C8A8, 0xA8482C, showsGable: false), room: 5);
                trail.Stand(1, -86, 1.6f, site.Scarecrow);
                trail.Stand(2, 84, 1.6f, site.Sheaf, scale: 1.5f);
                // The field takes two versions of the same corn, one standing and one trampled.
                // Only the trampled one is marked as detail.
                trail.Till(
                    site.Prop("corn", () => site.Corn(stands: true)),
                    site.Prop("trampled_corn", () => site.Corn(stands: false), isDetail: true),
                    1.25f,
                    1.8f
                );
            },
        };
    }

    private static Country Hollow()
    {
        // Cloth is not listed, so it stays as in Fields; the stone colours and the cover are
        // replaced together so that rocks and ground keep to one cold range.
        var palette = Palette.Fields with
        {
            Stone = 0x7C8490,
            OtherStone = 0x606874,
            Rock = 0x5C6474,
            Cover = 0x4C6C4C,
        };
        return new(palette, new(0x2C4838, 0x4C6C48), Brook, 3)
        {
            Track = 0x544C40,
            Heart = Heart.Slabs,
            Breaks = "skulls",
            Paving = 0.45f,
            Low = site => [.. site.Props("rock", 2, () => site.Rock()), site.Prop("ribs", site.Ribs)],
            Edge = site =>
                [
                    .. site.Props("edge_rock", 3, () => site.Rock(site.Roll(0.8f, 1.3f))),
                    site.Prop("fern", () => site.Bush(new(0x1C4434, 0x5C8C50))),
                ],
            Tall = site =>
                [
                    .. site.Props("pine", 3, () => site.Pine(0x16403C, 0x3C7458)),
                    site.Prop("crag", () => site.At(default, 0, () => site.Rock(2), 1.6f)),
                    site.Prop("dead_tree", () => site.DeadTree(0x4C4444, 0x6C6058)),
                ],
            Litter = site =>
                [
                    site.Prop("bones", site.Bones),
                    site.Prop("stones", site.Pebbles),
                    .. MeadowLitter(site, 0xB8C4E8, new(0x24443C, 0x64905C)),
                ],
            Landmarks = trail =>
            {
                var site = trail.Site;
                // The den recurs in all three clearings at different scales: 1 by default here,
                // 0.85 in the next, and 1.35 at bearing 0 of the last, where it also gets the most
                // room.
                trail.Stand(0, -4, 4, site.Den, room: 4);
                trail.Stand(0, -55, 3, () => site.Rock(2.2f), scale: 1.7f, room: 3);
                trail.Stand(1, -45, 3.5f, site.Den, room: 4, scale: 0.85f);
                trail.Stand(2, 0, 3.8f, site.Den, room: 5, scale: 1.35f);
                trail.Stand(2, -50, 2.2f, site.Ribs, scale: 1.6f, turn: 60);
                trail.Stand(2, 48, 3, () => site.Rock(2.6f), scale: 1.8f, room: 3.5f);
                trail.Stand(2, 82, 2, site.Totem);
            },
        };
    }

    private static Country Camp()
    {
        var palette = Palette.Fields with
        {
            Cloth = 0xA8281C,
            Accent = Paint.Glowing(0xF0701C, 0.6f),
            Cover = 0x6C6C3C,
        };
        // Breaks is left unset here, as in Wheat and Mill, so it keeps whatever Country gives it
        // by default. Logs and Stakes are wrapped in lambdas because they need the site passed to
        // them.
        return new(palette, new(0x444830, 0x605C40), Brook, 2.2f)
        {
            Track = 0x604C3C,
            Heart = Heart.Planks,
            Paving = 0.25f,
            Low = site =>
                [site.Prop("wares", site.Wares), site.Prop("logs", () => Logs(site)), site.Prop("ribs", site.Ribs)],
            Edge = site =>
                [
                    .. site.Props("edge_rock", 2, () => site.Rock()),
                    site.Prop("stakes", () => Stakes(site)),
                    site.Prop("edge_bush", () => site.Bush(new(0x3C4830, 0x707448))),
                ],
            Tall = site =>
                [
                    site.Prop("tree", () => site.Tree(Nature.Orange)),
                    site.Prop("dead_tree", () => site.DeadTree(0x5C4838, 0x7C6450)),
                    site.Prop("pine", () => site.Pine(0x1F4A3A, 0x4F8A50)),
                ],
            Litter = site => [site.Prop("bones", site.Bones), .. MeadowLitter(site, 0xC86030, new(0x3C4028, 0x686840))],
            Landmarks = trail =>
            {
                var site = trail.Site;
                // Multiplying the bearing by side mirrors each piece, so one line gives a palisade
                // at 38 and another at -38. Pieces without a counterpart have to stay outside the
                // loop.
                foreach (int side in BothSides)
                {
                    trail.Stand(0, side * 38, 2.6f, () => site.Palisade(5.4f), room: 2.6f);
                    trail.Stand(0, side * 62, 2, site.Totem);
                }

                trail.Stand(0, -90, 2.6f, () => site.Palisade(4), room: 2.2f);
                trail.Stand(1, -20, 4, site.Watchtower, room: 3);
                trail.Stand(1, 8, 3.2f, () => site.HideTent(), room: 2.4f);
                trail.Stand(1, 92, 2.8f, () => site.HideTent(0x486C8C), room: 2.4f);
                trail.Stand(1, -52, 2.4f, site.Campfire);
                // The large tent at bearing 0 is the centre of the last clearing. The loop after
                // it sets totems at 25, then palisades at 46 and 85, on either side of it.
                trail.Stand(2, 0, 3.4f, () => site.HideTent(), room: 4, scale: 1.75f);
                foreach (int side in BothSides)
                {
                    trail.Stand(2, side * 25, 3.4f, site.Totem, scale: 1.25f);
                    trail.Stand(2, side * 46, 3.2f, () => site.Palisade(5.6f), room: 2.8f);
                    trail.Stand(2, side * 85, 3, () => site.Palisade(5.6f), room: 2.8f);
                }

                // Stands on one side only, in the gap between the palisades at 46 and 85. Moving
                // those bearings closes in on this tent.
                trail.Stand(2, 66, 2.8f, () => site.HideTent(0x486C8C), room: 2.4f);
            },
        };
    }

    private static Country Mill()
    {
        var palette = Palette.Fields with
        {
            Stone = 0x8C8278,
            OtherStone = 0x68605C,
            Rock = 0x645C58,
            Cover = 0x4C463C,
            Accent = Paint.Glowing(0xF0600C, 0.6f),
            Cloth = 0x7C3C28,
        };
        // Litter drops the first prop of MeadowLitter with [1..], which leaves this land without
        // flowers. That relies on the flowers coming first there; the petal colour passed in has
        // no effect on what remains.
        return new(palette, new(0x34302C, 0x58503C), new(0x20485C, 0x4C7C88), 2)
        {
            Track = 0x4C4038,
            Heart = Heart.Cobbles,
            Paving = 0.7f,
            Low = site =>
                [
                    site.Prop("millstone", site.OldMillstone),
                    site.Prop("beams", site.CharredBeams),
                    site.Prop("sacks", site.Sacks),
                ],
            Edge = site =>
                [
                    .. site.Props("edge_rock", 2, () => site.Rock()),
                    site.Prop("beams_2", site.CharredBeams),
                    site.Prop("dry_bush", () => site.Bush(new(0x3C342C, 0x6C5C40))),
                ],
            Tall = site =>
                [
                    .. site.Props("dead_tree", 2, () => site.DeadTree(0x2C2826, 0x58443C)),
                    site.Prop("tree", () => site.Tree(Nature.Golden)),
                ],
            Litter = site => MeadowLitter(site, 0xC89048, new(0x38342C, 0x6C6048))[1..],
            Landmarks = trail =>
            {
                var site = trail.Site;
                trail.Stand(0, 10, 4.6f, () => BurntHouse(site), room: 4);
                trail.Stand(0, 62, 2.4f, site.Cart, turn: 50);
                trail.Stand(1, -50, 4, () => BurntHouse(site), room: 4);
                trail.Stand(1, 38, 2.6f, site.Sacks, scale: 1.4f);
                trail.Stand(2, -4, 4, site.BurntMill, room: 5, turn: 8);
                // The wheel is lifted 2.1 above the ground by wrapping it in At, since Stand is
                // given no height.
                trail.Stand(2, 42, 3.6f, () => site.At(Up(2.1f), 0, site.WaterWheel), room: 3.5f);
                trail.Stand(2, -48, 3, site.Cart, turn: -30);
                trail.Stand(2, -82, 2.2f, site.OldMillstone, scale: 1.6f);
            },
        };
    }

    private static Country Wood()
    {
        var palette = Palette.Fields with
        {
            Stone = 0x707C84,
            OtherStone = 0x58646C,
            Rock = 0x485860,
            Cover = 0x4C7454,
            Accent = Paint.Glowing(0x9CD87C, 0.4f),
            Cloth = 0x4C3C6C,
        };
        // Heart is not set here or in Stones, so both keep Country's default, while the other four
        // lands choose one.
        return new(palette, new(0x243C3C, 0x405C50), new(0x183C48, 0x3C6C6C), 2.4f)
        {
            Track = 0x4C4A40,
            Breaks = "eggs",
            Paving = 0.5f,
            Low = site =>
                [
                    site.Prop("eggs", site.Eggs),
                    site.Prop("rock", () => site.Rock()),
                    site.Prop("toadstools", () => site.At(default, 0, () => site.Toadstools(0xA04C8C), 1.3f)),
                ],
            Edge = site =>
                [
                    .. site.Props("edge_rock", 2, () => site.Rock()),
                    site.Prop("fern", () => site.Bush(new(0x183C3C, 0x4C8068))),
                    site.Prop("caps", () => site.Toadstools(Paint.Glowing(0x58A0B0, 0.35f))),
                ],
            Tall = site =>
                [
                    site.Prop("tree", () => site.Tree(new(0x1C4448, 0x4C8470))),
                    site.Prop("violet_tree", () => site.Tree(new(0x3C2C5C, 0x7C64A0))),
                    site.Prop("dead_tree", () => site.DeadTree(0x3C3840, 0x605868)),
                    site.Prop("webbed_tree", () =>
                    {
                        // Tree and web are drawn in one builder and so form a single prop. The web
                        // hangs 2.2 up and 0.9 towards negative z, clear of the trunk's own axis.
                        site.DeadTree(0x3C3840, 0x605868);
                        site.At(new(0.3f, 2.2f, -0.9f), 0, () => site.Web(3, 3));
                    }),
                ],
            Litter = site => MeadowLitter(site, 0xA08CE0, new(0x1C3834, 0x4C7460)),
            Landmarks = trail =>
            {
                var site = trail.Site;
                // Each row is one snare. The variables are new in every pass, so the lambda below
                // keeps the size of its own row even if it runs after the loop.
                foreach (
                    var (clearing, bearing, beyond, size) in new[]
                    {
                        (0, 0f, 3.2f, 5.4f),
                        (0, 42, 3, 4),
                        (1, 55, 3.2f, 4.6f),
                        (2, 0, 4, 6.4f),
                        (2, -42, 3.4f, 4.6f),
                        (2, 44, 3.4f, 4.6f),
                    }
                )
                {
                    // Room grows with the snare: a size of 6.4 asks for 3.2, a size of 4 for 2.
                    trail.Stand(clearing, bearing, beyond, () => Snare(site, size), room: size * 0.5f);
                }
                trail.Stand(0, -38, 2.2f, site.Eggs, scale: 1.5f);
                trail.Stand(1, -90, 2, site.Eggs, scale: 1.3f);
                trail.Stand(2, 70, 2, site.Eggs, scale: 1.7f);
                trail.Stand(2, -68, 2, () => site.Toadstools(0xA04C8C), scale: 2.4f);
            },
        };
    }

    private static Country Stones()
    {
        var palette = Palette.Fields with
        {
            Stone = 0x98948C,
            OtherStone = 0x787C84,
            Rock = 0x74767E,
            Cover = 0x70804C,
            Accent = Paint.Glowing(0x40C8C0, 0.5f),
            Cloth = 0x3C5C8C,
        };
        return new(palette, new(0x50603C, 0x8C7C80), Brook, 4)
        {
            Track = 0x7C7058,
            Breaks = "urns",
            Paving = 0.5f,
            Low = site =>
                [
                    site.Prop("stump", () => site.Menhir(1.3f)),
                    site.Prop("heather", () => site.Bush(new(0x4C4458, 0xB478A8))),
                    site.Prop("rock", () => site.Rock()),
                ],
            Edge = site =>
                [
                    .. site.Props("edge_rock", 2, () => site.Rock()),
                    .. site.Props("edge_heather", 2, () => site.Bush(new(0x4C4458, 0xB478A8))),
                    site.Prop("edge_bush", () => site.Bush(Nature.Green)),
                ],
            Tall = site =>
                [
                    .. site.Props("menhir", 2, () => site.Menhir(4.2f)),
                    site.Prop("tree", () => site.Tree(Nature.Blossom)),
                    site.Prop("pine", () => site.Pine(0x2C5040, 0x6C9058)),
                ],
            Litter = site =>
                [
                    site.Prop("heath", () => site.Flowers(0xC084B8, 8)),
                    .. MeadowLitter(site, 0xF0E8D0, new(0x48583C, 0x9C9060)),
                ],
            Landmarks = trail =>
            {
                var site = trail.Site;
                trail.Stand(0, 20, 3.2f, () => site.Trilithon(3.4f), room: 3);
                trail.Stand(0, 64, 2, () => site.Menhir(3.2f));
                trail.Stand(0, -82, 2, () => site.Menhir(2.6f));
                trail.Stand(1, -48, 2.6f, () => site.Menhir(4));
                trail.Stand(1, 45, 3.2f, () => site.Trilithon(3), room: 3);
                trail.Stand(2, 0, 3.4f, () => site.Trilithon(4.6f), room: 3.4f);
                // The stones stand 22 apart and leave out the middle, where the trilithon is at
                // bearing 0. They shrink away from it: about 4.04 at 26 and 3.11 at 92, the same
                // on both sides.
                foreach (float bearing in (float[])[-92, -70, -48, -26, 26, 48, 70, 92])
                    trail.Stand(2, bearing, 2, () => site.Menhir(4.4f - MathF.Abs(bearing) * 0.014f), room: 1.4f);
            },
        };
    }

    /// <summary>
    /// Flowers must stay first, because Mill cuts off the first element to be rid of them. The
    /// small tufts use a slightly darkened light shade, while the wider grass brightens it and is
    /// marked as detail.
    /// </summary>
    private static Prop[] MeadowLitter(Site site, Paint petals, Shades grass) =>
        [
            site.Prop("flowers", () => site.Flowers(petals)),
            site.Prop("tufts", () =>
                site.Grass(grass.Dark, grass.Light * 0.9f, radius: 0.6f, tufts: 12, height: 0.28f)
            ),
            .. site.Props(
                "grass",
                4,
                () => site.Grass(grass.Dark, grass.Light * 1.15f, radius: 1.15f, tufts: 36, height: 0.32f),
                isDetail: true
            ),
        ];

    /// <summary>A web between two dead trees, and what it has caught.</summary>
    private static void Snare(Site site, float size)
    {
        // All measures follow size, so a snare keeps its proportions. At 6.4 the trees stand 3.58
        // to each side and are scaled by about 1.52; at 4.2 the scale is exactly 1. Each tree gets
        // its own rolled turn, so the two do not look alike.
        foreach (int side in BothSides)
        {
            site.At(
                new(side * size * 0.56f, 0, 0.4f),
                site.Roll(0, 90),
                () => site.DeadTree(0x3C3840, 0x605868),
                size / 4.2f
            );
        }
        // The web's first measure, 1.05 times size, stays just under the 1.12 times size between
        // the trunks. It hangs at z 0, in front of or behind the trees by 0.4.
        site.At(Up(size * 0.52f), 0, () => site.Web(size * 1.05f, size * 0.95f));
        site.At(new(size * 0.2f, size * 0.28f, -0.25f), 0, () => site.Cocoon());
        // This cocoon lies at a fixed height of 0.1 whatever the size, while the one before it
        // hangs higher in larger snares. Both are on the negative z side, away from the trees.
        site.At(new(-size * 0.34f, 0.1f, -0.9f), 0, () => site.Cocoon(1.2f));
    }

    private static void BurntHouse(Site site)
    {
        site.Wall(5, 2.6f, ruin: 0.55f);
        // The side walls are turned a quarter and moved to z 1.6, leaving the side opposite the
        // first wall open.
        foreach (int side in BothSides)
            site.At(new(side * 2.3f, 0, 1.6f), 90, () => site.Wall(3.2f, 2.2f, ruin: 0.5f));
        // The fallen rafters lean inwards as they rise, since the upper x is 0.6 of the lower, and
        // their tops slope: at x -1.8 the top is at (-1.08, 2.74), at x 1.8 it is at (1.08, 3.46).
        foreach (float x in Steps(-1.8f, 1.8f, 4))
            site.Brush.With(0x2C2624).Beam(new(x, 0.4f, -0.9f), new(x * 0.6f, 3.1f + x * 0.2f, 1.8f), 0.2f);
        site.At(new(0.5f, 0, -1.2f), 20, site.CharredBeams);
    }

    private static void Logs(Site site)
    {
        // Three logs below and two above, each of radius 0.22. A height of 0.22 rests the lower
        // ones on the ground, and 0.45 between them leaves a gap of 0.01. The upper ones are about
        // 0.44 from the middle log, so they just touch it; a new radius needs new positions.
        foreach (
            var (x, height) in new[] { (-0.45f, 0.22f), (0f, 0.22f), (0.45f, 0.22f), (-0.22f, 0.6f), (0.22f, 0.6f) }
        )
        {
            site.Brush.With(Palette.Wood * site.Roll(0.7f, 0.9f))
                .Rod(new(x, height, -0.95f), new(x, height, 0.95f), 0.22f);
            // A thinner, paler disc marks the cut end. It starts where the log ends and reaches
            // 0.02 further, or the log would hide it. Only the negative z end has one.
            site.Brush.With(Palette.Wood * 1.4f).Rod(new(x, height, -0.97f), new(x, height, -0.95f), 0.17f);
        }
    }

    private static void Stakes(Site site)
    {
        foreach (float x in Steps(-0.6f, 0.6f, 4))
        {
            // Each stake starts 0.1 below the ground so that no gap shows at its foot, leans
            // towards negative z and tapers from 0.09 to a point of 0.01. The factor 1.1 fans the
            // row out: a foot at 0.6 has its tip at 0.66.
            site.Brush.With(Palette.Wood * site.Roll(0.7f, 1))
                .Rod(new(x, -0.1f, 0.35f), new(x * 1.1f, 0.95f, -0.35f), 0.09f, 0.01f, 5);
        }
    }
}
