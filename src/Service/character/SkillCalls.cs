namespace Orvane.Service;

/// <summary>
/// The web calls with which heroes learn, strengthen and equip skills. The prices come from the game's tables, and not
/// from the parameters of the call.
/// </summary>
internal static class SkillCalls
{
    private enum Payment
    {
        Gold,
        Odin,
        Free,
    }

    // The heroes who have used their free strengthening.
    [Migration("free_strengthening")]
    internal const string Tables =
        "CREATE TABLE free_strengthening (character INTEGER PRIMARY KEY REFERENCES character ON DELETE CASCADE)";

    /// <summary>
    /// Learns a skill for gold or for odin (the paid currency). With gold, the hero needs the level of the skill. With
    /// odin, the level does not matter.
    /// </summary>
    [Answers(KQ_API.kq_skill_learn)]
    private static Reply Learn(WebCall call)
    {
        var (hero, skill, row) = GetSkill(call);
        bool paysOdin = call.Byte("btUseCost") != KQ_AccountCtrl.PayGold;

        // Heroes get the skills of ancient sets from the sets themselves.
        bool isForSale = !row.a_bOfAncientForce;
        bool isAlreadyLearned = skill.a_IsLearning;
        Refusal.ThrowUnless(isForSale && !isAlreadyLearned);
        Refusal.ThrowUnless(paysOdin || skill.CanLearn(hero.Level));

        var ledger = call.LedgerOf(hero.Account);
        Charge(ledger, paysOdin, paysOdin ? row.a_iUseOdinLearn : row.a_iUseGoldLearn);
        skill.a_IsLearning = true;
        hero.Save();
        return new Reply().AddTable(ledger.ChangedResources).AddTable(RowOf(hero, skill, "isLearn", true));
    }

    /// <summary>
    /// Raises one of a skill's values by a level, for gold or odin (the paid currency). A hero can do this once for
    /// free. With gold, the hero's level limits the level of the skill.
    /// </summary>
    [Answers(KQ_API.kq_skill_statup)]
    private static Reply Strengthen(WebCall call)
    {
        var (hero, skill, row) = GetSkill(call);
        int statIndex = call.Int("iStatIndex");
        byte currency = call.Byte("btCostType");
        Refusal.ThrowUnless(currency is KQ_AccountCtrl.PayGold or KQ_AccountCtrl.PayOdin);
        CheckStat(hero, skill, statIndex, isAncient: row.a_bOfAncientForce);

        var payment = ChoosePayment(call, hero, currency, isAncient: row.a_bOfAncientForce);
        if (payment == Payment.Gold)
            Refusal.ThrowUnless(skill.CalcStatCanLearning(statIndex, hero.Level));

        const int free = 0;
        int price = payment switch
        {
            Payment.Gold => skill.GetNeedGold(statIndex),
            Payment.Odin => skill.GetNeedOdin(statIndex),
            _ => free,
        };
        var ledger = call.LedgerOf(hero.Account);
        Charge(ledger, paysOdin: payment == Payment.Odin, price);
        skill.a_iSkillLevel![statIndex]++;
        hero.Save();
        return new Reply().AddTable(ledger.ChangedResources).AddTable(RowOf(hero, skill, "iStat Index", statIndex));
    }

    /// <summary>
    /// Equips a skill in place of the one of the same group, or removes it. The reply has only one row: for a row with
    /// "isEquip" 0, the client would empty the slot, even if it now has the new skill.
    /// </summary>
    [Answers(KQ_API.kq_skill_equip)]
    private static Reply Equip(WebCall call)
    {
        var (hero, skill, row) = GetSkill(call);
        bool equip = call.Byte("btEquip") == 1;
        Refusal.ThrowUnless(row.a_eGroup is >= KQ_SkillGroup.TakeDown and <= KQ_SkillGroup.Linked_Stun);
        Refusal.ThrowUnless(equip ? skill.a_IsLearning : hero.Record.IsEquippedSkills(skill));
        hero.Record.EquipSkillOfGroup(equip ? skill : null, row.a_eGroup);
        hero.Save();
        return new Reply().AddTable(RowOf(hero, skill, "isEquip", equip));
    }

    /// <summary>
    /// Returns the hero and the skill in the parameters of a call, and the skill's row in the game's table.
    /// </summary>
    private static (Hero Hero, KQ_CharSkillBase Skill, KQ_CharSkillData Row) GetSkill(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var skill = hero.Record.a_dicSKILLs.GetValueOrDefault(call.Int("iSkillID")) ?? throw new Refusal();
        return (hero, skill, skill.a_vCharSkillData!);
    }

    /// <summary>Refuses the call if the hero has not learned the skill, or its value cannot rise any more.</summary>
    private static void CheckStat(Hero hero, KQ_CharSkillBase skill, int statIndex, bool isAncient)
    {
        bool isLearned = skill.a_IsLearning;
        Refusal.ThrowUnless(isLearned);
        Refusal.ThrowUnless(skill.StatAt(statIndex) != SkillRules.UnusedStat);

        // The skills of ancient sets have a limit of their own.
        int maxLevel = isAncient ? hero.Record.GetAncientLevelCap(skill) : skill.GetMaximumLevel();
        Refusal.ThrowUnless(skill.GetSkillLevel(statIndex) < maxLevel, SkillErrorCode.HighestLevel);
    }

    /// <summary>
    /// Returns how the player pays for strengthening a skill, and uses up the hero's free strengthening if the client
    /// asks for it. The skills of ancient sets always cost gold.
    /// </summary>
    private static Payment ChoosePayment(WebCall call, Hero hero, byte currency, bool isAncient)
    {
        if (currency == KQ_AccountCtrl.PayOdin)
        {
            Refusal.ThrowUnless(!isAncient);
            return Payment.Odin;
        }

        // A client asks for the free strengthening with a price of 0.
        bool isFreeRequested = !isAncient && call.Long("iCost") == 0;
        return isFreeRequested && TryUseFreeStrengthening(hero) ? Payment.Free : Payment.Gold;
    }

    /// <summary>Returns true at the first time for each hero.</summary>
    private static bool TryUseFreeStrengthening(Hero hero)
    {
        int addedRows = hero.Service.Db.Execute(
            $"INSERT OR IGNORE INTO free_strengthening (character) VALUES ({hero.Serial})"
        );
        return addedRows == 1;
    }

    private static void Charge(Ledger ledger, bool paysOdin, int price)
    {
        if (!paysOdin)
        {
            ledger.Charge(KQ_ResourceType.gold, price, SkillErrorCode.NotEnoughGold);
            return;
        }

        // A skill without a price in odin is only sold for gold.
        Refusal.ThrowUnless(price > 0);
        ledger.Charge(KQ_ResourceType.odin, price, SkillErrorCode.NotEnoughOdin);
    }

    /// <summary>Returns the row with which a reply tells the client what has changed about a skill.</summary>
    internal static ReplyRow RowOf(Hero hero, KQ_CharSkillBase skill, string column, object value) =>
        new()
        {
            ["Slot Index"] = hero.Slot,
            ["CharNO"] = hero.Serial,
            ["SkillID"] = skill.a_iID,
            [column] = value,
        };
}
