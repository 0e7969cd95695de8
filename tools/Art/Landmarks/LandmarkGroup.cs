using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

/// <summary>
/// The one large thing by which a chapter is told from all others. It is modelled six metres wide and four deep, its
/// front to the south, and stands on a <see cref="Ways.Plot"/>. The follow camera looks down, so whatever tells what it
/// is lies below three metres.
/// </summary>
internal sealed class LandmarkGroup : ArtGroup
{
    private const float Size = 0.87f;

    private static readonly Dictionary<string, (Palette Palette, Action<Site> Model)> Models = new()
    {
        ["stone_king"] = (Palette.Fields, Statues.StoneKing),
        ["frostfire"] = (Palette.Ice, Wonders.Frostfire),
        ["rotten_well"] = (Palette.Fields, Growths.RottenWell),
        ["storm_bell"] = (Palette.Tower, Ironwork.StormBell),
        ["nest"] = (Palette.Ember, Growths.Nest),
        ["mammoth"] = (Palette.Ice, Statues.Mammoth),
        ["hollow_king"] = (Palette.Dungeon, Statues.HollowKing),
        ["thunder_keg"] = (Palette.Town, Timberwork.ThunderKeg),
        ["pithead"] = (Palette.Ember, Timberwork.Pithead),
        ["fallen_moon"] = (Palette.Ice, Wonders.FallenMoon),
        ["war_drum"] = (Palette.Fields, Timberwork.WarDrum),
        ["anvil"] = (Palette.Tower, Ironwork.Anvil),
        ["wreck"] = (Palette.Ice, Timberwork.Wreck),
        ["lantern_tree"] = (Palette.Fields, Growths.LanternTree),
        ["pyre"] = (Palette.Ember, Timberwork.Pyre),
        ["rose"] = (Palette.Fields, Growths.Rose),
        ["sky_harp"] = (Palette.Ice, Wonders.SkyHarp),
        ["padlock"] = (Palette.Dungeon, Ironwork.Padlock),
        ["stopped_clock"] = (Palette.Tower, Ironwork.StoppedClock),
        ["ledger"] = (Palette.Dungeon, Wonders.Ledger),
        ["black_mirror"] = (Palette.Ember, Wonders.BlackMirror),
        ["war_horn"] = (Palette.Ice, Timberwork.WarHorn),
        ["soul_hand"] = (Palette.Dungeon, Statues.SoulHand),
        ["first_heart"] = (Palette.Ember, Wonders.FirstHeart),
    };

    public override string Name => "Landmarks";

    public override string[] Inputs =>
        ["tools/Art/Places/Kit", "tools/Art/Places/Site.cs", "tools/Art/Places/Site.Writing.cs"];

    public override void Make(ArtOutput output) => Parallel.ForEach(Models, landmark =>
        {
            var site = new Site(
                $"landmark_{landmark.Key}",
                landmark.Value.Palette,
                Polygon.Regular(4, 3),
                landmark.Key.Sum(letter => letter)
            );
            site.At(default, 0, () => landmark.Value.Model(site), Size);
            site.WriteThing(output);
        });
}
