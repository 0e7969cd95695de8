using System.Globalization;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Outfits a character from the loaded tables and prints what each share adds to its stats: the tool for balancing.
/// </summary>
public static class CharacterSheet
{
    public const string Usage = """
        sheet CLASS LEVEL [THING ...]
                       print the stats of a burster, saber or blade with the skills it starts with and these things:
                       ID          an item, an ancient set or a start set; later gear replaces earlier. After it any of
                                   ,grade=rare ,level=20 ,step=5 ,transcendence=1 ,option=ID@RATING (up to three) and
                                   ,applied (the set is the ancient force)
                       skill=ID@LEVEL                       a learned skill
                       costume=ID@GRADE@LEVEL,AP,HP,DP      a selected costume and its three stats
        """;

    public static bool Print(string[] arguments, TextWriter output)
    {
        try
        {
            Print(Outfit(arguments), output);
            return true;
        }
        catch (FormatException wrong)
        {
            output.WriteLine($"{wrong.Message}\n\n{Usage}");
            return false;
        }
    }

    private static KQ_CharacterDB Outfit(string[] arguments)
    {
        if (arguments is not [var className, var levelText, .. var things])
            throw new FormatException("A sheet needs a class and a level.");

        var classRow = KQ_ClassData.GetClassData(Named<KQ_ClassType>(className))
            ?? throw new FormatException($"There is no class {className}.");
        var level = KQ_LevelData.GetLevelData(Number(levelText, 1, KQ_LevelData.a_iLevelMAX))!;
        var character = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(classRow);
        character.a_lEXP = level.a_lTotalEXP - level.a_lEXP;
        KQ_GlobalChartMGR.a_inst.AddAllSkill(character);
        foreach (string[] words in things.Select(thing => thing.Split(',')))
        {
            switch (words[0].Split('=', '@'))
            {
                case ["skill", var id, var skillLevel]:
                    Learn(character, Number(id, 1, int.MaxValue), skillLevel);
                    break;
                case ["costume", var id, var grade, var upgrade]:
                    Select(character, Number(id, 1, int.MaxValue), Grade(grade), Number(upgrade, 1, 99), words[1..]);
                    break;
                default:
                    Wear(character, words);
                    break;
            }
        }

        character.UpdateSTATs();
        return character;
    }

    private static void Learn(KQ_CharacterDB character, int id, string level)
    {
        var skill = character.a_dicSKILLs.GetValueOrDefault(id)
            ?? throw new FormatException($"This class has no skill {id}.");
        skill.a_IsLearning = true;
        skill
            .a_iSkillLevel.AsSpan()
            .Fill(Number(level, 1, Math.Max(1, skill.a_vCharSkillData!.getMaximumSkillLevel())));
        skill.UpdateSTATs();
    }

    private static void Select(KQ_CharacterDB character, int id, KQ_ItemGradeType grade, int upgrade, string[] stats)
    {
        var row = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(KQ_ChartType.CostumeItem, id);
        if (
            row == null
            || !character.CheckClassCode(row.a_iClassCode)
            || stats.Length != KQ_CostumeItem.m_iCOSTUME_STAT_COUNT
        )
        {
            throw new FormatException($"Costume {id} must be one of this class, with three stats.");
        }

        var costume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(row)!;
        (costume.a_lGUID, costume.a_eGrade, costume.a_iUpgrade) = (character.a_vCOSTUMEITEMs.Count + 1, grade, upgrade);
        Array.ConvertAll(stats, Named<KQ_StatType>).CopyTo(costume.a_vUseSTATs, 0);
        costume.SetSelect(character.a_eGearSetID, true);
        costume.UpdateSTATs();
        character.AddCOSTUME(costume, false);
    }

    private static void Wear(KQ_CharacterDB character, string[] words)
    {
        foreach (var row in RowsOf(Number(words[0], 1, int.MaxValue)))
        {
            if (!character.CheckClassCode(row.a_iClassCode) || KQ_ItemBase.CreateItem<KQ_GearItem>(row) is not { } item)
                throw new FormatException($"This class cannot wear item {row.a_iID}.");

            foreach (string setting in words[1..])
                Apply(character, item, setting.Split('=', '@'));
            item.UpdateSTATs();
            character.EquipGEAR(item);
        }
    }

    private static List<KQ_ItemData> RowsOf(int id)
    {
        List<KQ_ItemData> rows = KQ_ItemData.GetItemData(id) is { } item
            ? [item]
            : KQ_ItemGroupData.GetItemGroupData(id)?.a_vItemExtData?.Select(entry => entry.a_vItemData!).ToList()
                ?? KQ_ItemData.a_vBookItemData.FindAll(row => row.a_iSetGroup == id && row.a_btSetID == 0);
        return rows.Count > 0 ? rows : throw new FormatException($"There is no item or set {id}.");
    }

    private static void Apply(KQ_CharacterDB character, KQ_GearItem item, string[] setting)
    {
        switch (setting)
        {
            case ["grade", var grade]:
                item.a_eGrade = Grade(grade);
                break;
            case ["level", var level]:
                item.a_iUpgrade = Number(level, 1, 99);
                break;
            case ["step", var step]:
                item.a_iReinforce = Number(step, 0, KQ_ReinforceData.a_vDATA.Count);
                break;
            case ["transcendence", var count]:
                item.a_iTranscendence = Number(count, 0, 99);
                break;
            case ["option", var id, var rating]:
                var row = KQ_GlobalChartMGR.a_inst.GetOption(Number(id, 1, int.MaxValue))
                    ?? throw new FormatException($"There is no option {id}.");
                item.a_dicItemOptions[row.a_eStatType] = KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(
                    row,
                    item.a_vItemData,
                    float.Parse(rating, CultureInfo.InvariantCulture)
                );
                break;
            case ["applied"]:
                int group = item.a_vItemData!.a_iSetGroup;
                character.a_dicAncientForce[group] = new KQ_AncientForce(group, bApplying: true);
                break;
            default:
                throw new FormatException($"\"{string.Join('=', setting)}\" is no setting of gear.");
        }
    }

    private static KQ_ItemGradeType Grade(string text) =>
        Named<KQ_ItemGradeType>(text) is < KQ_ItemGradeType.count and var grade
            ? grade
            : throw new FormatException($"There is no grade {text}.");

    private static int Number(string text, int least, int most) =>
        int.TryParse(text, out int number) && number >= least && number <= most
            ? number
            : throw new FormatException($"\"{text}\" is no number from {least} to {most}.");

    private static T Named<T>(string text)
        where T : struct, Enum =>
        Enum.TryParse(text, ignoreCase: true, out T value)
            ? value
            : throw new FormatException($"\"{text}\" is none of {string.Join(", ", Enum.GetNames<T>())}.");

    private static void Print(KQ_CharacterDB character, TextWriter output)
    {
        output.WriteLine(
            $"{(KQ_ClassType)character.a_iID}, level {character.a_iLevel}: item rating {character.a_iItemRating}, "
                + $"as strong as core level {character.a_vAverageRating?.a_iID}"
        );
        for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
        {
            if (character.GetGearItem(part) is { a_vItemData: { } row } item)
            {
                output.WriteLine(
                    $"  {part, -9}{row.a_iID, 8}  {row.a_eElementType, -8}"
                        + $"{item.a_eGrade} level {item.a_iUpgrade} +{item.a_iReinforce}, core level "
                        + $"{item.GetCoreLevel()}"
                );
            }
        }

        WriteHeading(output, "stat", "own", "gear", "set lines", "skills", "costumes", "total");
        for (var stat = KQ_StatType.AP; stat < KQ_StatType.Count; stat++)
        {
            // CriticalAP shares its value with the count of the basic stats.
            string name = stat == KQ_StatType.CriticalAP ? nameof(KQ_StatType.CriticalAP) : stat.ToString();
            int lines = character.GetCharChemiSetSTAT(stat);
            WriteRow(
                output,
                name,
                character.GetCharSTAT(stat),
                character.GetItemSTAT(stat) - lines,
                lines,
                character.GetCharSkillSTAT(stat),
                character.GetCostumeSTAT(stat),
                character.GetSTAT(stat)
            );
        }

        WriteHeading(output, "element", "lines", "attack", "defence");
        for (var element = KQ_ElementType.Fire; element < KQ_ElementType.Count; element++)
        {
            WriteRow(
                output,
                element.ToString(),
                character.a_vChemiLines[(int)element],
                character.GetElementAP(element),
                character.GetElementDP(element)
            );
        }
    }

    private static void WriteHeading(TextWriter output, string name, params object[] columns)
    {
        output.WriteLine();
        WriteRow(output, name, columns);
    }

    private static void WriteRow(TextWriter output, string name, params object[] cells) =>
        output.WriteLine($"{name, -12}{string.Concat(cells.Select(cell => $"{cell, 11}"))}");
}
