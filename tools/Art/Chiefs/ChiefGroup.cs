using System.Xml.Linq;
using Orvane.Art.Campaign;
using Orvane.Art.Monsters;
using Orvane.Art.Variants;

namespace Orvane.Art.Chiefs;

/// <summary>
/// The chief of each chapter: a monster with something about him that no other has, by which players remember him.
/// Skeleton, clips and blows are those of his kind. What he says as he enters is "text_key_say_chief_N".
/// </summary>
internal sealed class ChiefGroup : ArtGroup
{
    private static readonly Dictionary<int, Chief> Chiefs = new()
    {
        [1] = new(),
        [2] = new(Headgear.BrokenHorn, Burdens.Hoard) { IsBare = true },
        [3] = new(Headgear.Toadstool, Burdens.Mushrooms)
        {
            IsBare = true,
            Boast = 2,
            Grown = ("belly", 1.22f),
        },
        [4] = new(Headgear.Lightning, Burdens.Cloud) { IsBare = true, Boast = 2 },
        [5] = new(Headgear.Eggshell)
        {
            IsBare = true,
            Boast = 2,
            Grown = ("head", 1.16f),
        },
        [6] = new(Headgear.Tusks, Burdens.Firs) { Boast = 2 },
        [7] = new(Headgear.Hood, Burdens.Crowns) { IsBare = true, Boast = 3 },
        [8] = new(Burdens.Gauntlet, Burdens.Kegs) { Boast = 3 },
        [9] = new(Headgear.Lure, Burdens.Sacs) { IsBare = true, Boast = 3 },
        [10] = new(Headgear.Moon) { Boast = 4 },
        [11] = new(Burdens.Spoon),
        [12] = new(Headgear.Lightning, Burdens.Hoops)
        {
            IsBare = true,
            Boast = 5,
            Dyes = (0x20283C, 0xB4C4DC),
        },
        [13] = new(Headgear.Wheel, Burdens.Corals),
        [14] = new(Headgear.Mask),
        [15] = new(),
        [16] = new(Headgear.Petals)
        {
            IsBare = true,
            Boast = 6,
            Dyes = (0x642048, 0xFFC8DC),
        },
        [17] = new(),
        [18] = new(Headgear.Visor, Burdens.Keys) { IsBare = true, Boast = 4 },
        [19] = new(Headgear.Mitre) { IsBare = true, Boast = 4 },
        [20] = new(),
        [21] = new(),
        [22] = new(Burdens.Gravestone) { Boast = 5 },
        [23] = new(Burdens.Ribs) { Boast = 5 },
        [24] = new(Headgear.Sun) { Boast = 7, Dyes = (0xB04C10, 0xFFF4C8) },
    };

    public override string Name => "Chiefs";

    public override string[] Inputs =>
        [
            Plan.File,
            "tools/Art/Monsters",
            "tools/Art/Variants",
            "tools/Art/Campaign/Stage.cs",
            "tools/Art/Campaign/Bestiary.cs",
        ];

    public override void Make(ArtOutput output) => Parallel.ForEach(Plan.Read(output.Repository).Chapters, chapter =>
        {
            var (name, chief, stage) = (
                $"chief_{chapter.Number}",
                Chiefs[chapter.Number],
                new Stage(chapter, Stage.InAChapter)
            );
            string variant = stage.VariantOf(stage.Leader!.Value);
            var (monster, element) = MonsterGroup
                .Kinds.SelectMany(kind => Element.Looks.Prepend(null).Select(dye => (kind, dye)))
                .Single(look => variant == (look.dye == null ? look.kind.Name : $"{look.kind.Name}_{look.dye.Name}"));
            monster.IsBare = chief.IsBare;
            var figure = monster.Make();
            if (element != null)
                chief.Dye(figure.Body, element);
            foreach (var wear in chief.Wears)
                figure.Body.Placed(Vector3.Zero, Quaternion.Identity, Monster.Centimetre, () => wear(monster));
            if (chief.Grown is var (bone, size))
                Grow(figure, bone, size);
            new Occlusion(figure.Body).Bake(figure.Body, 0.3f, ground: 0);
            figure.Body.Add(figure.Decals);

            var portrait = monster.PortraitOf(chief.Boast).ToXml();
            portrait.Name = "change";
            portrait.SetAttributeValue("id", null);
            portrait.SetAttributeValue("of", "#portrait");
            output.Write($"models/figures/{name}.glb", VariantGroup.Model(figure.Skeleton, figure.Body));
            output.Write(
                $"templates/Prefabs/Units/{name}.xml",
                $"""
                <use template="Prefabs/Units/{variant}" name="{name}">
                  <change of="#unit" m_vSpeechList="text_key_say_{name}" m_iBoast="{chief.Boast}" />
                  <change of="#body_part" mesh="models/figures/{name}:body" />
                  <change of="#dock_head" position="0 {Crown(figure):0.##} 0" />
                  {portrait.ToString(SaveOptions.DisableFormatting)}
                </use>

                """
            );
        });

    /// <summary>
    /// By how much his plate hangs higher than that of his kind, to clear what he wears on head and back.
    /// </summary>
    private static float Crown(Figure figure)
    {
        const float halfPlate = 0.4f;
        var bones = figure.Skeleton.Bones;
        float top = figure
            .Body.Corners.ToArray()
            .Where(corner =>
                bones[corner.Binding.Bone].Name is "head" or "neck" or "chest"
                && MathF.Abs(corner.Position.X) < halfPlate
            )
            .Max(corner => corner.Position.Y);
        return MathF.Max(0, top - figure.Skeleton.Docks.Single(dock => dock.Name == "dock_head").Position.Y);
    }

    /// <summary>Enlarges what a bone carries. The bones stay, so that all clips still fit.</summary>
    private static void Grow(Figure figure, string name, float size)
    {
        var (bones, top) = (figure.Skeleton.Bones, figure.Skeleton[name]);
        float Follows(int bone) =>
            bone < 0 ? 0
            : bone == top ? 1
            : Follows(bones[bone].Parent);
        foreach (ref var corner in figure.Body.Corners)
        {
            float share = float.Lerp(Follows(corner.Binding.Bone), Follows(corner.Binding.Other), corner.Binding.Share);
            corner.Position = Vector3.Lerp(
                corner.Position,
                bones[top].Position + (corner.Position - bones[top].Position) * size,
                share
            );
        }
    }
}

/// <param name="Wears">What he alone has. They model on a finished and dyed body.</param>
internal sealed record Chief(params Action<Monster>[] Wears)
{
    /// <summary>Whether his headgear takes the place of the horns or the crown of his kind.</summary>
    public bool IsBare { get; init; }

    /// <summary>Which of the boasts of his kind he shows.</summary>
    public int Boast { get; init; } = 1;

    /// <summary>A part of him that is larger than in others.</summary>
    public (string Bone, float Size)? Grown { get; init; }

    /// <summary>His darkest and his lightest paint, if they are not those of his element.</summary>
    public (Paint Dark, Paint Light)? Dyes { get; init; }

    public void Dye(Shape body, Element element)
    {
        if (Dyes is var (dark, light))
            element = element with { Dark = dark, Light = light };
        foreach (ref var corner in body.Corners)
            corner.Paint = element.Dye(corner.Paint);
    }
}
