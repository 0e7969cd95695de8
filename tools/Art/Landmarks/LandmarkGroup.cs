/*
 * Turns the table of landmarks into objects, one for each entry. Generate gives an entry its own
 * Site with the entry's palette and a seed made from its name, runs the build method on it at a
 * reduced scale, and writes the result to the shared output. Entries are handled in parallel, so
 * build methods must not share state that changes.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

/// <summary>
/// Generates the landmark of each chapter, such as a giant anvil. Landmarks can be up to six metres wide and four
/// metres deep. Their front must be in the south, because the game turns that side towards the players.
/// </summary>
internal sealed class LandmarkGroup : ArtGroup
{
    /// <summary>
    /// Build methods may use coordinates a little beyond three metres: a chain that ends at x = 3.1
    /// comes to about 2.7.
    /// </summary>
    private const float Scale = 0.87f;

    /// <summary>The keys are the names of the landmarks in campaign.xml.</summary>
    private static readonly Dictionary<string, (Palette Palette, Action<Site> Build)> Landmarks = new()
    {
        ["stone_king"] = (Palette.Fields, StatueLandmarks.BuildStoneKing),
        ["frostfire"] = (Palette.Ice, MagicLandmarks.BuildFrostfire),
        ["rotten_well"] = (Palette.Fields, PlantLandmarks.BuildRottenWell),
        ["storm_bell"] = (Palette.Tower, MetalLandmarks.BuildStormBell),
        ["nest"] = (Palette.Ember, PlantLandmarks.BuildNest),
        ["mammoth"] = (Palette.Ice, StatueLandmarks.BuildMammoth),
        ["hollow_king"] = (Palette.Dungeon, StatueLandmarks.BuildHollowKing),
        ["thunder_keg"] = (Palette.Town, WoodenLandmarks.BuildThunderKeg),
        ["pithead"] = (Palette.Ember, WoodenLandmarks.BuildPithead),
        ["fallen_moon"] = (Palette.Ice, MagicLandmarks.BuildFallenMoon),
        ["war_drum"] = (Palette.Fields, WoodenLandmarks.BuildWarDrum),
        ["anvil"] = (Palette.Tower, MetalLandmarks.BuildAnvil),
        ["wreck"] = (Palette.Ice, WreckLandmark.BuildWreck),
        ["lantern_tree"] = (Palette.Fields, PlantLandmarks.BuildLanternTree),
        ["pyre"] = (Palette.Ember, WoodenLandmarks.BuildPyre),
        ["rose"] = (Palette.Fields, PlantLandmarks.BuildRose),
        ["sky_harp"] = (Palette.Ice, MagicLandmarks.BuildSkyHarp),
        ["padlock"] = (Palette.Dungeon, MetalLandmarks.BuildPadlock),
        ["stopped_clock"] = (Palette.Tower, MetalLandmarks.BuildStoppedClock),
        ["ledger"] = (Palette.Dungeon, MagicLandmarks.BuildLedger),
        ["black_mirror"] = (Palette.Ember, MagicLandmarks.BuildBlackMirror),
        ["war_horn"] = (Palette.Ice, WoodenLandmarks.BuildWarHorn),
        ["soul_hand"] = (Palette.Dungeon, StatueLandmarks.BuildSoulHand),
        ["first_heart"] = (Palette.Ember, MagicLandmarks.BuildFirstHeart),
    };

    public override string Name => "Landmarks";

    public override string[] Inputs => PlaceGroup.InputsForGroupsThatUseSite;

    public override void Generate(ArtOutput output)
    {
        // Returns when the last landmark is written. The order in which they finish isn't fixed.
        Parallel.ForEach(Landmarks, landmark =>
        {
            var (name, (palette, build)) = landmark;
            // Adds up the character codes, so "rose" gives 114 + 111 + 115 + 101 = 441 in each
            // run, which string.GetHashCode wouldn't promise. A renamed landmark gets another seed
            // and so may change in its random details.
            int seed = name.Sum(letter => letter);
            var site = new Site($"landmark_{name}", palette, Polygon.Regular(sides: 4, radius: 3), seed);
            site.BuildScaled(Scale, () => build(site));
            site.WriteAsObject(output);
        });
    }
}
