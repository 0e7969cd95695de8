/*
 * Builds a boss figure for each chapter of the campaign and writes its model and unit template.
 * Generate handles the chapters in parallel, takes the variant of a stage's leader as the base
 * monster and looks up the chapter's ChapterBoss in a table. WriteBoss then leads that monster
 * through headgear choice, figure, dye, ornaments, enlargement, ambient occlusion and decals. Most
 * steps change figure.Body in place, so their order shapes the result. The template inherits from
 * the normal monster's and states just what differs.
 */
using System.Xml.Linq;
using Orvane.Art.Campaign;
using Orvane.Art.Monsters;
using Orvane.Art.Variants;

namespace Orvane.Art.Chiefs;

/// <summary>Creates the boss of each chapter: a normal monster with special ornaments.</summary>
internal sealed class ChiefGroup : ArtGroup
{
    /// <summary>
    /// Keyed by chapter number. The ornaments are methods that WriteBoss calls later, so no shape
    /// is built here. An empty new() still yields a boss with its own files, in entrance pose 1 and
    /// without ornaments. Parallel chapters read this table without a lock, so it must not change
    /// while they run.
    /// </summary>
    private static readonly Dictionary<int, ChapterBoss> BossOfChapter = new()
    {
        [1] = new(),
        [2] = new(HeadOrnaments.BrokenHorn, BodyOrnaments.GoldChain) { OmitsHeadgear = true },
        [3] = new(HeadOrnaments.Toadstool, BodyOrnaments.Mushrooms)
        {
            OmitsHeadgear = true,
            EntrancePose = 2,
            EnlargedPart = ("belly", Factor: 1.22f),
        },
        [4] = new(HeadOrnaments.LightningHorns, BodyOrnaments.StormClouds) { OmitsHeadgear = true, EntrancePose = 2 },
        [5] = new(HeadOrnaments.Eggshell)
        {
            OmitsHeadgear = true,
            EntrancePose = 2,
            EnlargedPart = ("head", Factor: 1.16f),
        },
        [6] = new(HeadOrnaments.Tusks, BodyOrnaments.Firs) { EntrancePose = 2 },
        [7] = new(HeadOrnaments.Hood, BodyOrnaments.Crowns) { OmitsHeadgear = true, EntrancePose = 3 },
        [8] = new(BodyOrnaments.Gauntlet, BodyOrnaments.PowderKegs) { EntrancePose = 3 },
        [9] = new(HeadOrnaments.AnglerLamp, BodyOrnaments.PoisonSacs) { OmitsHeadgear = true, EntrancePose = 3 },
        [10] = new(HeadOrnaments.Moon) { EntrancePose = 4 },
        [11] = new(BodyOrnaments.Spoon),
        [12] = new(HeadOrnaments.LightningHorns, BodyOrnaments.GlowingHoops)
        {
            OmitsHeadgear = true,
            EntrancePose = 5,
            Dyes = (Dark: 0x20283C, Light: 0xB4C4DC),
        },
        [13] = new(HeadOrnaments.ShipsWheel, BodyOrnaments.Corals),
        [14] = new(HeadOrnaments.Mask),
        [15] = new(),
        [16] = new(HeadOrnaments.Petals)
        {
            OmitsHeadgear = true,
            EntrancePose = 6,
            Dyes = (Dark: 0x642048, Light: 0xFFC8DC),
        },
        [17] = new(),
        [18] = new(HeadOrnaments.Visor, BodyOrnaments.Keys) { OmitsHeadgear = true, EntrancePose = 4 },
        [19] = new(HeadOrnaments.MitreAndClock) { OmitsHeadgear = true, EntrancePose = 4 },
        [20] = new(),
        [21] = new(),
        [22] = new(BodyOrnaments.Gravestone) { EntrancePose = 5 },
        [23] = new(BodyOrnaments.Ribs) { EntrancePose = 5 },
        [24] = new(HeadOrnaments.Sun) { EntrancePose = 7, Dyes = (Dark: 0xB04C10, Light: 0xFFF4C8) },
    };

    public override string Name => "Chiefs";

    public override string[] Inputs =>
        [
            CampaignPlan.File,
            "tools/Art/Monsters",
            "tools/Art/Variants",
            "tools/Art/Campaign/Stage.cs",
            "tools/Art/Campaign/Bestiary.cs",
        ];

    public override void Generate(ArtOutput output) =>
        Parallel.ForEach(CampaignPlan.Read(output.Repository).Chapters, chapter =>
        {
            // The boss is the leader of the stage whose number equals the count of stages per
            // chapter. That stage must have a leader, because Value throws on null.
            var stage = new Stage(chapter, Stage.StagesPerChapter);
            string variant = stage.VariantOf(stage.Leader!.Value);
            // A chapter without an entry in BossOfChapter throws here, so extend the table
            // together with the plan.
            WriteBoss(output, $"chief_{chapter.Number}", BossOfChapter[chapter.Number], variant);
        });

    private static void WriteBoss(ArtOutput output, string name, ChapterBoss boss, string normalMonster)
    {
        var (monster, element) = FindVariant(normalMonster);
        // Has to be set before CreateFigure runs, since that call builds the shape.
        monster.OmitsHeadgear = boss.OmitsHeadgear;
        var figure = monster.CreateFigure();
        // Dyeing comes before the ornaments, so these keep their own paints. A monster without an
        // element skips this step, even if the boss has Dyes.
        if (element != null)
            boss.Dye(figure.Body, element);
        foreach (var addOrnament in boss.Ornaments)
        {
            // Ornaments state their coordinates in centimetres, and this placement scales them to
            // the metres of the figure.
            figure.Body.AddPlaced(Vector3.Zero, Quaternion.Identity, Monster.Centimetre, () => addOrnament(monster));
        }

        // Follows the ornaments, so that those bound to the enlarged bone or its descendants grow
        // along. The pattern does not match null, which leaves the figure as it is.
        if (boss.EnlargedPart is var (bone, factor))
            EnlargePart(figure, bone, factor);
        // Needs the final shape, with ornaments and enlargement. The decals join the body
        // afterwards and so take no part in the baking.
        new AmbientOcclusion(figure.Body).Bake(figure.Body, reach: 0.3f, ground: 0);
        figure.Body.Add(figure.Decals);

        var portrait = monster.PortraitOf(boss.EntrancePose).ToXml();
        // Turns the portrait into a change of the inherited "#portrait" element. Setting the id to
        // null removes that attribute.
        portrait.Name = "change";
        portrait.SetAttributeValue("id", null);
        portrait.SetAttributeValue("of", "#portrait");
        output.Write($"models/figures/{name}.glb", VariantGroup.CreateModel(figure.Skeleton, figure.Body));
        output.Write(
            $"templates/Prefabs/Units/{name}.xml",
            $"""
            <use template="Prefabs/Units/{normalMonster}" name="{name}">
              <change of="#unit" m_vSpeechList="text_key_say_{name}" m_iBoast="{boss.EntrancePose}" />
              <change of="#body_part" mesh="models/figures/{name}:body" />
              <change of="#dock_head" position="0 {HeadDockRise(figure):0.##} 0" />
              {portrait.ToString(SaveOptions.DisableFormatting)}
            </use>

            """
        );
    }

    /// <summary>
    /// Splits a name such as "wolf_ice" into the monster "wolf" and the element "ice". The element is null if the name
    /// has none.
    /// </summary>
    private static (Monster Monster, Element? Element) FindVariant(string unitName)
    {
        foreach (var monster in MonsterGroup.CreateMonsters())
        {
            if (monster.Name == unitName)
                return (monster, Element: null);
            // Element names count only with the monster's name before them, and the first monster
            // that fits wins.
            var element = Array.Find(Element.AllWithDeathless, each => $"{monster.Name}_{each.Name}" == unitName);
            if (element != null)
                return (monster, element);
        }
        throw new InvalidDataException($"There is no monster \"{unitName}\"");
    }

    /// <summary>Returns how many metres effects over the head must move up to be above the ornaments.</summary>
    private static float HeadDockRise(Figure figure)
    {
        const float halfWidth = 0.4f;
        var bones = figure.Skeleton.Bones;
        // Looks only at the first bone of each vertex. The body already holds ornaments and
        // enlarged parts, so both raise the top, while vertices 0.4 m or more to the side do not
        // count.
        float top = figure
            .Body.Vertices.ToArray()
            .Where(corner =>
                bones[corner.Binding.Bone].Name is "head" or "neck" or "chest"
                && MathF.Abs(corner.Position.X) < halfWidth
            )
            .Max(corner => corner.Position.Y);
        // Never lowers the dock: a top at 2.3 over a dock at 1.9 gives 0.4, but a top at 1.7 gives
        // 0.
        return MathF.Max(0, top - figure.Skeleton.Docks.Single(dock => dock.Name == "dock_head").Position.Y);
    }

    /// <summary>
    /// Enlarges a part of the body, such as the head. The bones stay the same, so that all animation clips still fit.
    /// </summary>
    private static void EnlargePart(Figure figure, string boneName, float factor)
    {
        var bones = figure.Skeleton.Bones;
        int enlargedBone = figure.Skeleton[boneName];
        var origin = bones[enlargedBone].Position;
        foreach (ref var vertex in figure.Body.Vertices)
        {
            var binding = vertex.Binding;
            // Blends by skin weight, so the enlargement fades out across a joint. With a factor of
            // 1.22 and a share of 0.5, a vertex 10 cm from the bone moves to 11.1 cm.
            float share = float.Lerp(ShareOf(binding.Bone), ShareOf(binding.SecondBone), binding.SecondWeight);
            var enlarged = origin + (vertex.Position - origin) * factor;
            vertex.Position = Vector3.Lerp(vertex.Position, enlarged, share);
        }

        // Returns 1 for the enlarged bone and its descendants, found by climbing the parents, and
        // 0 if the climb ends at a negative index.
        float ShareOf(int bone)
        {
            while (bone >= 0 && bone != enlargedBone)
                bone = bones[bone].Parent;
            return bone == enlargedBone ? 1 : 0;
        }
    }
}

/// <summary>
/// Describes how a boss differs from its normal monster. WriteBoss runs the ornaments in the order
/// given.
/// </summary>
internal sealed record ChapterBoss(params Action<Monster>[] Ornaments)
{
    /// <summary>True to leave out the horns, crown or hair that normal monsters of this kind have.</summary>
    public bool OmitsHeadgear { get; init; }

    /// <summary>
    /// Selects both the pose of the portrait and the m_iBoast value in the template, which
    /// therefore agree.
    /// </summary>
    public int EntrancePose { get; init; } = 1;

    public (string Bone, float Factor)? EnlargedPart { get; init; }

    /// <summary>Darkest and lightest colour of the boss. Null for the colours of its element.</summary>
    public (Paint Dark, Paint Light)? Dyes { get; init; }

    public void Dye(Shape body, Element element)
    {
        // Replaces two colours in a copy of the element, so the shared element keeps its own for
        // other monsters.
        if (Dyes is var (dark, light))
            element = element with { Dark = dark, Light = light };
        foreach (ref var corner in body.Vertices)
            corner.Paint = element.Dye(corner.Paint);
    }
}
