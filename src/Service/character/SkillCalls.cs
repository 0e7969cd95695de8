namespace Orvane.Service;

/// <summary>Learning, strengthening and equipping skills. Prices are the table's, whatever the device names.</summary>
internal static class SkillCalls
{
    [Migration("free_strengthening")]
    internal const string Tables =
        "CREATE TABLE free_strengthening (character INTEGER PRIMARY KEY REFERENCES character ON DELETE CASCADE)";

    [Answers(KQ_API.kq_skill_learn)]
    private static Reply Learn(WebCall call)
    {
        var (hero, skill, row) = SkillOf(call);
        bool withOdin = call.Byte("btUseCost") != KQ_AccountCtrl.PayGold;
        Refusal.ThrowUnless(!skill.a_IsLearning && !row.a_bOfAncientForce && (withOdin || skill.CanLearn(hero.Level)));
        var ledger = Charge(call, hero, withOdin, withOdin ? row.a_iUseOdinLearn : row.a_iUseGoldLearn);
        skill.a_IsLearning = true;
        hero.Save();
        return new Reply().AddTable(ledger.ChangedResources).AddTable(RowOf(hero, skill, "isLearn", true));
    }

    [Answers(KQ_API.kq_skill_statup)]
    private static Reply Strengthen(WebCall call)
    {
        var (hero, skill, row) = SkillOf(call);
        var (index, payment) = (call.Int("iStatIndex"), call.Byte("btCostType"));
        Refusal.ThrowUnless(
            skill.a_IsLearning && skill.StatAt(index) != SkillRules.UnusedStat && payment <= KQ_AccountCtrl.PayOdin
        );
        int cap = row.a_bOfAncientForce ? hero.Record.GetAncientLevelCap(skill) : skill.GetMaximumLevel();
        Refusal.ThrowUnless(skill.GetSkillLevel(index) < cap, SkillErrorCode.HighestLevel);

        bool withOdin = payment == KQ_AccountCtrl.PayOdin;
        Refusal.ThrowUnless(!withOdin || !row.a_bOfAncientForce);
        bool free =
            !withOdin
            && call.Long("iCost") == 0
            && !row.a_bOfAncientForce
            && call.Db.Execute($"INSERT OR IGNORE INTO free_strengthening (character) VALUES ({hero.Serial})") == 1;
        Refusal.ThrowUnless(free || withOdin || skill.CalcStatCanLearning(index, hero.Level));
        var ledger = Charge(
            call,
            hero,
            withOdin,
            free ? 0
                : withOdin ? skill.GetNeedOdin(index)
                : skill.GetNeedGold(index)
        );
        skill.a_iSkillLevel![index]++;
        hero.Save();
        return new Reply().AddTable(ledger.ChangedResources).AddTable(RowOf(hero, skill, "iStat Index", index));
    }

    /// <summary>One row only: the device empties the slot for a row with 0, whichever skill that names.</summary>
    [Answers(KQ_API.kq_skill_equip)]
    private static Reply Equip(WebCall call)
    {
        var (hero, skill, row) = SkillOf(call);
        bool equip = call.Byte("btEquip") == 1;
        Refusal.ThrowUnless(row.a_eGroup is >= KQ_SkillGroup.TakeDown and <= KQ_SkillGroup.Linked_Stun);
        Refusal.ThrowUnless(equip ? skill.a_IsLearning : hero.Record.IsEquippedSkills(skill));
        hero.Record.EquipSkillOfGroup(equip ? skill : null, row.a_eGroup);
        hero.Save();
        return new Reply().AddTable(RowOf(hero, skill, "isEquip", equip));
    }

    private static (Hero Hero, KQ_CharSkillBase Skill, KQ_CharSkillData Row) SkillOf(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var skill = hero.Record.a_dicSKILLs.GetValueOrDefault(call.Int("iSkillID")) ?? throw new Refusal();
        return (hero, skill, skill.a_vCharSkillData!);
    }

    private static Ledger Charge(WebCall call, Hero hero, bool withOdin, int price)
    {
        // A row without a premium price is not for sale that way.
        Refusal.ThrowUnless(!withOdin || price > 0);
        var ledger = call.LedgerOf(hero.Account);
        if (withOdin)
            ledger.Charge(KQ_ResourceType.odin, price, SkillErrorCode.LacksOdin);
        else
            ledger.Charge(KQ_ResourceType.gold, price, SkillErrorCode.LacksGold);
        return ledger;
    }

    internal static ReplyRow RowOf(Hero hero, KQ_CharSkillBase skill, string column, object value) =>
        new()
        {
            ["Slot Index"] = hero.Slot,
            ["CharNO"] = hero.Serial,
            ["SkillID"] = skill.a_iID,
            [column] = value,
        };
}
