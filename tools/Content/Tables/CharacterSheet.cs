/*
 * Builds a hero in memory from command-line arguments and prints its stats as text tables.
 * CreateHero sets up class, experience and skills, then AddThing applies the remaining arguments
 * from left to right as gear, skills or costumes. The parse helpers report bad input as a
 * FormatException, which Print turns into a message with the usage text. The hero is finished
 * before the first line is printed, so a wrong argument never leaves half a sheet.
 */
using System.Globalization;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Prints the stats of a hero, as a help for balancing the game. Load the game's tables before you use this class.
/// </summary>
public static class CharacterSheet
{
    public const string Usage = """
        sheet CLASS LEVEL [THING ...]
                       print the stats of a burster, saber or blade with its first skills and these things:
                       ID          an item, an ancient set or a start set. Later gear replaces earlier gear. These
                                   settings can follow: ,grade=rare ,level=20 ,step=5 ,transcendence=1
                                   ,option=ID@RATING (up to three) ,applied (the set is the ancient force)
                       skill=ID@LEVEL                       a learned skill
                       costume=ID@GRADE@LEVEL,AP,HP,DP      a selected costume and its three stats
        """;

    /// <summary>
    /// Prints the stats of the hero that the arguments describe, or returns false if the arguments are wrong.
    /// </summary>
    public static bool Print(string[] arguments, TextWriter output)
    {
        try
        {
            var hero = CreateHero(arguments);
            PrintGear(hero, output);
            PrintStats(hero, output);
            PrintElements(hero, output);
            return true;
        }
        catch (FormatException mistake)
        {
            output.WriteLine($"{mistake.Message}\n\n{Usage}");
            return false;
        }
    }

    private static KQ_CharacterDB CreateHero(string[] arguments)
    {
        if (arguments.Length < 2)
            throw new FormatException("A sheet needs a class and a level.");

        var classType = ParseName<KQ_ClassType>(arguments[0]);
        var classRow = KQ_ClassData.GetClassData(classType)
            ?? throw new FormatException($"There is no class {arguments[0]}.");
        // ParseNumber has already limited the level to the range of the table, so the row is taken
        // to exist.
        var level = KQ_LevelData.GetLevelData(ParseNumber(arguments[1], 1, KQ_LevelData.a_iLevelMAX))!;
        var hero = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(classRow);
        // The hero gets experience instead of a level. With a total of 500, of which 200 belong to
        // this level, it starts at 300.
        long experienceAtLevelStart = level.a_lTotalEXP - level.a_lEXP;
        hero.a_lEXP = experienceAtLevelStart;
        // LearnSkill looks skills up in the hero, so they must be added before the things are
        // applied.
        KQ_GlobalChartMGR.a_inst.AddAllSkill(hero);
        foreach (string thing in arguments[2..])
            AddThing(hero, thing);
        // The totals depend on everything added above, so this update must come last.
        hero.UpdateSTATs();
        return hero;
    }

    /// <summary>
    /// Adds gear, a skill or a costume to the hero. For example, "skill=12@3" adds the skill with the ID 12, and sets
    /// the level of the skill to 3.
    /// </summary>
    private static void AddThing(KQ_CharacterDB hero, string thing)
    {
        // Commas split first, then "=" and "@" split the first part. "costume=7@rare@3,AP,HP,DP"
        // gives the four pieces costume, 7, rare and 3, and the settings AP, HP and DP.
        string[] parts = thing.Split(',');
        string[] settings = parts[1..];
        switch (parts[0].Split('=', '@'))
        {
            case ["skill", var id, var level]:
                LearnSkill(hero, ParseId(id), level);
                break;
            case ["costume", var id, var grade, var level]:
                SelectCostume(hero, ParseId(id), ParseGrade(grade), ParseNumber(level, 1, 99), stats: settings);
                break;
            // A malformed thing such as "skill=12" also lands here, where ParseId rejects the
            // whole text "skill=12" as no number.
            default:
                EquipGear(hero, ParseId(parts[0]), settings);
                break;
        }
    }

    private static void LearnSkill(KQ_CharacterDB hero, int id, string level)
    {
        var skill = hero.a_dicSKILLs.GetValueOrDefault(id)
            ?? throw new FormatException($"This class has no skill {id}.");
        // Without the lower limit of 1, a skill with a maximum of 0 would leave the range from 1
        // to 0, which no level can meet.
        int maxLevel = Math.Max(1, skill.a_vCharSkillData!.getMaximumSkillLevel());
        skill.a_IsLearning = true;
        // The level is held in an array, and each element gets the same number.
        skill.a_iSkillLevel.AsSpan().Fill(ParseNumber(level, 1, maxLevel));
        skill.UpdateSTATs();
    }

    private static void SelectCostume(KQ_CharacterDB hero, int id, KQ_ItemGradeType grade, int level, string[] stats)
    {
        var row = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(KQ_ChartType.CostumeItem, id);
        // A true result implies that the row was found, which is why the code below can use it
        // without another null check.
        bool isForClass = row != null && hero.CheckClassCode(row.a_iClassCode);
        if (!isForClass || stats.Length != KQ_CostumeItem.m_iCOSTUME_STAT_COUNT)
            throw new FormatException($"Costume {id} must be one of this class, with three stats.");

        var costume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(row!)!;
        // The number follows from the costumes that the hero already has: the first one gets 1.
        costume.a_lGUID = hero.a_vCOSTUMEITEMs.Count + 1;
        costume.a_eGrade = grade;
        costume.a_iUpgrade = level;
        Array.ConvertAll(stats, ParseName<KQ_StatType>).CopyTo(costume.a_vUseSTATs, 0);
        costume.SetSelect(hero.a_eGearSetID, true);
        // The costume's stats are computed from the values set above, so later changes to grade,
        // level or stats would need another update.
        costume.UpdateSTATs();
        hero.AddCOSTUME(costume, bNew: false);
    }

    private static void EquipGear(KQ_CharacterDB hero, int id, string[] settings)
    {
        // For a set, the same settings apply to each of its items, so "ID,grade=rare" makes the
        // whole set rare. An item that the class cannot wear ends the sheet.
        foreach (var row in GetItemOrItemsOfSet(id))
        {
            var item = hero.CheckClassCode(row.a_iClassCode) ? KQ_ItemBase.CreateItem<KQ_GearItem>(row) : null;
            if (item == null)
                throw new FormatException($"This class cannot wear item {row.a_iID}.");
            foreach (string setting in settings)
                ApplySetting(hero, item, setting);
            // The settings must be in place before the item computes its stats, and the item is
            // equipped only after that.
            item.UpdateSTATs();
            hero.EquipGEAR(item);
        }
    }

    private static List<KQ_ItemData> GetItemOrItemsOfSet(int id)
    {
        // The order decides when numbers collide: a single item wins over a start set, and a start
        // set wins over items that share the number as their group.
        if (KQ_ItemData.GetItemData(id) is { } item)
            return [item];

        var startSet = KQ_ItemGroupData.GetItemGroupData(id)?.a_vItemExtData;
        var items =
            startSet != null
                ? startSet.Select(entry => entry.a_vItemData!).ToList()
                : KQ_ItemData.a_vBookItemData.FindAll(row => row.a_iSetGroup == id && row.a_btSetID == 0);
        return items.Count > 0 ? items : throw new FormatException($"There is no item or set {id}.");
    }

    private static void ApplySetting(KQ_CharacterDB hero, KQ_GearItem item, string setting)
    {
        switch (setting.Split('=', '@'))
        {
            case ["grade", var grade]:
                item.a_eGrade = ParseGrade(grade);
                break;
            case ["level", var level]:
                item.a_iUpgrade = ParseNumber(level, 1, 99);
                break;
            case ["step", var step]:
                item.a_iReinforce = ParseNumber(step, 0, KQ_ReinforceData.a_vDATA.Count);
                break;
            case ["transcendence", var count]:
                item.a_iTranscendence = ParseNumber(count, 0, 99);
                break;
            case ["option", var id, var rating]:
                // The invariant culture makes the point the decimal separator on every machine.
                // Text that is no number throws a FormatException, which Print reports like other
                // mistakes.
                AddOption(item, ParseId(id), float.Parse(rating, CultureInfo.InvariantCulture));
                break;
            case ["applied"]:
                int set = item.a_vItemData!.a_iSetGroup;
                // Assigning by key makes this repeatable, as it runs once for each item of the
                // set.
                hero.a_dicAncientForce[set] = new KQ_AncientForce(set, bApplying: true);
                break;
            default:
                throw new FormatException($"Gear has no setting \"{setting}\".");
        }
    }

    private static void AddOption(KQ_GearItem item, int id, float rating)
    {
        var row = KQ_GlobalChartMGR.a_inst.GetOption(id) ?? throw new FormatException($"There is no option {id}.");
        // Options are stored by stat, so a second option for the same stat replaces the first.
        item.a_dicItemOptions[row.a_eStatType] = KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(
            row,
            item.a_vItemData,
            rating
        );
    }

    private static KQ_ItemGradeType ParseGrade(string text)
    {
        var grade = ParseName<KQ_ItemGradeType>(text);
        // The member "count" marks the end of the grades. It parses as a name, but the comparison
        // refuses it.
        return grade < KQ_ItemGradeType.count ? grade : throw new FormatException($"There is no grade {text}.");
    }

    private static int ParseId(string text) => ParseNumber(text, 1, int.MaxValue);

    private static int ParseNumber(string text, int min, int max)
    {
        // Both limits are included. Text too large for an int, such as "99999999999", fails in
        // TryParse and gets the same message as a number out of range.
        bool isValid = int.TryParse(text, out int number) && number >= min && number <= max;
        return isValid ? number : throw new FormatException($"\"{text}\" is no number from {min} to {max}.");
    }

    /// <summary>
    /// Upper and lower case are equal. Enum.TryParse also accepts digits, even for a number without
    /// a member, so CreateHero still checks for a class row and ParseGrade for the upper limit.
    /// </summary>
    private static T ParseName<T>(string text)
        where T : struct, Enum =>
        Enum.TryParse(text, ignoreCase: true, out T value)
            ? value
            : throw new FormatException($"\"{text}\" is none of {string.Join(", ", Enum.GetNames<T>())}.");

    private static void PrintGear(KQ_CharacterDB hero, TextWriter output)
    {
        output.WriteLine(
            $"{(KQ_ClassType)hero.a_iID}, level {hero.a_iLevel}: item rating {hero.a_iItemRating}, "
                + $"as strong as core level {hero.a_vAverageRating?.a_iID}"
        );
        for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
        {
            // The pattern skips empty slots as well as items without a table row.
            if (hero.GetGearItem(part) is not { a_vItemData: { } row } item)
                continue;
            output.WriteLine(
                $"  {part, -9}{row.a_iID, 8}  {row.a_eElementType, -8}"
                    + $"{item.a_eGrade} level {item.a_iUpgrade} +{item.a_iReinforce}, core level {item.GetCoreLevel()}"
            );
        }
    }

    private static void PrintStats(KQ_CharacterDB hero, TextWriter output)
    {
        PrintHeading(output, "stat", "own", "gear", "set lines", "skills", "costumes", "total");
        for (var stat = KQ_StatType.AP; stat < KQ_StatType.Count; stat++)
        {
            // Another enum member has the same number as CriticalAP, so ToString might return the wrong name.
            string name = stat == KQ_StatType.CriticalAP ? nameof(KQ_StatType.CriticalAP) : stat.ToString();

            int setBonus = hero.GetCharChemiSetSTAT(stat);
            // The item stat already contains the set bonus. Subtracting it keeps the two columns
            // from counting it twice: 120 with a bonus of 20 prints as 100 and 20.
            int gearWithoutSetBonus = hero.GetItemSTAT(stat) - setBonus;
            PrintRow(
                output,
                name,
                hero.GetCharSTAT(stat),
                gearWithoutSetBonus,
                setBonus,
                hero.GetCharSkillSTAT(stat),
                hero.GetCostumeSTAT(stat),
                hero.GetSTAT(stat)
            );
        }
    }

    private static void PrintElements(KQ_CharacterDB hero, TextWriter output)
    {
        PrintHeading(output, "element", "lines", "attack", "defence");
        for (var element = KQ_ElementType.Fire; element < KQ_ElementType.Count; element++)
        {
            PrintRow(
                output,
                element.ToString(),
                hero.a_vChemiLines[(int)element],
                hero.GetElementAP(element),
                hero.GetElementDP(element)
            );
        }
    }

    private static void PrintHeading(TextWriter output, string name, params object[] columns)
    {
        output.WriteLine();
        // The array is passed on as the cells themselves, so each heading gets its own column.
        PrintRow(output, name, columns);
    }

    /// <summary>
    /// Headings and values share these widths, which keeps them aligned: 12 characters for the name
    /// and 11 for each cell. Longer text is not cut, but pushes the rest of its row to the right.
    /// </summary>
    private static void PrintRow(TextWriter output, string name, params object[] cells) =>
        output.WriteLine($"{name, -12}{string.Concat(cells.Select(cell => $"{cell, 11}"))}");
}
