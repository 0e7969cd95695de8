using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Simulates a sensible player of the campaign, who fights with automatic play and does the rest through the real
/// calls.
/// </summary>
/// <param name="drawn">
/// Selects the item that the player gets from a Royal Draw, paid with the Odin of the first mail. If null, the player
/// keeps the Odin.
/// </param>
public sealed class Adventurer(
    Scenario scenario,
    Player player,
    bool visitsSmith,
    Func<KQ_GearItem, bool>? drawn = null
)
{
    private const float LowLife = 25;
    private const int RoyalDraw = 1005,
        TicketC = 2031,
        TicketB = 2032;

    private static readonly (int FirstId, int Count, int Odin) HalconPack = (2011, 20, 30);

    /// <summary>Shop IDs of the potion packs, and their prices in gold.</summary>
    private static readonly (int Id, long Price)[] PotionPacks = [(3005, 8000), (3004, 2000)];

    private long gold = player.Account.a_lGold,
        odin = player.Account.a_lOdin;
    private int levelAtLastMail;

    /// <summary>True if the potions left after the last fight could not restore the hero's full health.</summary>
    private bool isShortOfPotions;

    /// <summary>
    /// Advice that the result window gave after the last <see cref="Strike"/>, or an empty string after a victory.
    /// </summary>
    public string Advice { get; private set; } = "";

    public Tally Sums { get; set; } = new();

    public KQ_CharacterDB Hero => player.Ask(() => player.Account.GetCharacterDB()!);

    private KQ_AccountCtrl Account => player.Account;

    private List<KQ_GearItem> Worn =>
        [
            .. Enumerable
                .Range(0, (int)KQ_EquipPart.count)
                .Select(part => Hero.GetGearItem((KQ_EquipPart)part))
                .OfType<KQ_GearItem>(),
        ];

    private List<KQ_GearItem> Spare => [.. Hero.a_vITEMs.OfType<KQ_GearItem>().Except(Worn)];

    public double GearLevel => Worn.Sum(item => item.GetCoreLevel()) / (double)KQ_EquipPart.count;

    /// <summary>
    /// Waits until the player has enough adventure points, and enters the stage. The clock advances one point at a
    /// time, because the game adds only one point per update.
    /// </summary>
    public void Enter(KQ_StageData stage)
    {
        var period = TimeSpan.FromMinutes(KQ_ResourceData.GetData(adv_point)!.a_iChargeTime);
        for (; Account.a_lAdventurePoint < stage.a_lUseAdventurePoint; Sums.Waited += period)
        {
            scenario.Advance(period);
            player.Step(2);
        }

        player.EnterStage(stage.a_iID);
    }

    /// <summary>Plays the stage and returns the stars of the run, or 0 if the run was lost.</summary>
    public int Play(KQ_StageData stage)
    {
        // A run that is not won within the last time limit is given up.
        bool IsOver() => player.Stage.a_vResultUI.Exists() || Seconds > stage.a_vTimeLimit[2];
        Enter(stage);
        var (fighter, potions) = (player.Stage.a_vMainChar!, Scenes.Find<KQ_PotionCtrl>());
        float lowest = 100;

        // Nothing in a fight waits for another thread, so the frames run without a pause.
        Hero.a_eAutoType = KQ_AutoPlayType.use_active;
        for (int frame = 0; !IsOver(); frame++)
        {
            if (frame * Player.FightFrame > stage.a_vTimeLimit[2] * 10)
                player.Fail($"The clock of stage {stage.a_iID} stands still");
            player.Step(1, Player.FightFrame);
            if (stage.a_iID == KQ_Constant.m_iIntroStageID && frame % 8 == 0 && !IsOver() && player.CanTap("next"))
                player.Tap("next");
            lowest = Math.Min(lowest, fighter.a_fHPpercentage);
            if (fighter.a_fHPpercentage < LowLife)
                potions?.DoUsingPotion();
        }

        float seconds = Seconds;
        if (!player.Stage.a_vResultUI.Exists())
        {
            fighter.Start(fighter.OnDIE());
            player.Fight();
            Sums.Overlong.Add(stage.a_iID);
        }

        bool fell = player.Stage.a_vResultUI!.a_bDieUI;
        int stars = fell ? 0 : 3 - (int)stage.CalcResult((long)seconds);
        Sums.Runs.Add(new(stage.a_iID, seconds, stars, lowest));
        if (fell)
            player.Stage.a_vResultUI.DeathToFail();
        Leave();
        Count();
        return stars;
    }

    /// <summary>Plays the stage and returns the hero's lowest health in percent, or 0 if the hero died.</summary>
    /// <param name="stage">The stage to enter, play and leave.</param>
    /// <param name="hands">Controls the hero by keyboard. If null, automatic play fights.</param>
    /// <param name="cannotFall">
    /// True to keep the hero at full health, so that a player who has lost the stage can go on to the next.
    /// </param>
    public int Strike(KQ_StageData stage, Hands? hands, bool cannotFall = false)
    {
        Enter(stage);
        var fighter = player.Stage.a_vMainChar!;
        float least = 100;
        player.Stepped += Watch;
        if (hands == null)
            player.Fight();
        else
            player.Fight(hands);
        player.Stepped -= Watch;

        var result = player.Stage.a_vResultUI!;
        bool fell = result.a_bDieUI;
        if (fell)
            result.DeathToFail();
        Advice = fell ? player.TextOf("failed") : "";
        Leave();
        return fell ? 0 : Math.Max(1, (int)least);

        void Watch(float seconds)
        {
            if (cannotFall)
                fighter.SetHP(fighter.a_iMaxHP);
            least = Math.Min(least, fighter.a_fHPpercentage);
        }
    }

    public void TakeExtraReward(KQ_StageData stage)
    {
        if (stage.a_vExtraRewardDATA != null)
            Call(Account.DoAPI_GET_ADDITIONAL_REWARDS(stage.a_iID, null));
    }

    public void Rest()
    {
        if (Hero.a_iLevel / 5 != levelAtLastMail / 5 || levelAtLastMail == 0)
            CollectMail();
        levelAtLastMail = Hero.a_iLevel;
        foreach (var mission in KQ_MissionMGR.a_inst.Missions.Where(mission => mission.a_bClaimable).ToList())
            Claim(mission);

        BuyPotions();
        Dress();
        if (visitsSmith)
            VisitSmith();
        if (Spare is { Count: >= KQ_AccountCtrl.ItemsPerSaleBatch * 2 } spare)
        {
            Call(
                Account.DoAPI_ITEM_SELL(
                    KQ_AccountCtrl.ItemsPerSaleBatch,
                    [.. spare.Take(KQ_AccountCtrl.ItemsPerSaleBatch).Select(item => item.a_lGUID)]
                )
            );
        }
        Learn();
    }

    /// <summary>Equips every item that is better than the current one.</summary>
    public void Dress()
    {
        foreach (
            var best in Spare
                .Where(item => Hero.CheckClassCode(item.a_vItemData!.a_iClassCode))
                .GroupBy(item => item.a_vItemData!.a_eEquipPartID)
                .Select(part => part.MaxBy(Promise)!)
        )
        {
            var worn = Hero.GetGearItem(best.a_vItemData!.a_eEquipPartID);
            if (best.a_vItemData.a_eEquipPartID < KQ_EquipPart.count && (worn == null || Promise(best) > Promise(worn)))
                Call(Account.DoAPI_SHIFTITEM_EQUIP(best.a_lGUID, worn?.a_lGUID ?? 0, null));
        }
    }

    private float Seconds => player.Stage.a_vGamePanel!.a_fTimer;

    // Players who upgrade their gear know that a higher grade is worth a few levels more than the item shows.
    private int Promise(KQ_GearItem item) => item.GetCoreLevel() + (visitsSmith ? 2 * (int)item.a_eGrade : 0);

    private void Leave()
    {
        isShortOfPotions =
            player.Stage.a_vStageDB!.a_vStageData!.a_btServiceablePotion > 0
            && Account.a_iHPPotion * KQ_FormulaData.GetRecoveryAmountPerPotion() < player.Stage.a_vMainChar!.a_iMaxHP;
        player.LeaveStage();
    }

    /// <summary>Buys up to two potion packs if the last fight showed that potions are running out.</summary>
    private void BuyPotions()
    {
        for (int bought = 0; isShortOfPotions && bought < 2; bought++)
        {
            int pack = Array.Find(PotionPacks, pack => pack.Price <= Account.a_lGold).Id;
            if (pack != 0)
                Call(Account.DoAPI_SHOP_PURCHASE(pack, null));
        }
    }

    private void Claim(KQ_MissionBase mission)
    {
        bool isBundle = mission.a_vMissionData.a_eRewardType == KQ_MissionRewardType.UpgradeStone_bundle,
            isPaid = false;
        int element = isBundle ? 1 + (int)Worn[0].GetElementType(false) % 5 : KQ_MissionData.NoElement;
        Call(Account.DoAPI_MISSION_GETREWARD(mission, (byte)element, () => isPaid = true));
        if (!isPaid)
            player.Fail($"Mission {mission.a_vMissionData.a_iID} was not paid");
    }

    private void CollectMail()
    {
        var box = KQ_MailMGR.a_inst;
        Call(Account.DoAPI_LOAD_MAIL(null));
        box.Select(box.a_vMail);
        Call(Account.DoAPI_MAIL_GETREWARD(null, null));
        if (drawn != null && levelAtLastMail == 0)
            Draw(drawn);
    }

    private void Draw(Func<KQ_GearItem, bool> isWanted)
    {
        long account = Account.a_lSerialNO;
        scenario.Rig(() =>
        {
            var (service, hero) = (scenario.Service, Service.Hero.FindCurrent(scenario.Service, account)!);
            return isWanted(Service.Catalogue.DrawPrizes(hero, Service.Catalogue.Find(service, RoyalDraw)!)[0].Item!);
        });
        Call(Account.DoAPI_SHOP_PURCHASE(RoyalDraw, null));
    }

    private void VisitSmith()
    {
        foreach (var material in Spare)
        {
            if (
                Worn.Where(Growth.CanGrow).MinBy(Need) is { } target
                && Growth.GetPrice(target, material, false) <= Account.a_lGold
            )
            {
                Call(
                    Account.DoAPI_ITEM_GROW(
                        false,
                        false,
                        target.a_lGUID,
                        1,
                        [material.a_lGUID, .. new long[Growth.MaxMaterials - 1]]
                    )
                );
            }
        }

        foreach (var item in Worn.Where(Smithing.CanAdvance).OrderBy(Need))
        {
            int element = (int)item.GetElementType(false),
                stones = Smithing.GetGradeRow(item).a_iGradeupItem;
            long packs =
                (stones - Account.GetResources(fire_halcon + element) + HalconPack.Count - 1) / HalconPack.Count;
            if (Smithing.GetAdvancePrice(item) > Account.a_lGold || packs * HalconPack.Odin > Account.a_lOdin)
                continue;
            for (; packs > 0; packs--)
                Call(Account.DoAPI_SHOP_PURCHASE(HalconPack.FirstId + element, null));
            if (Account.GetResources(fire_halcon + element) >= stones)
                Call(Account.DoAPI_ITEM_ADVANCE(item.a_lGUID));
        }

        Reinforce(Worn.MinBy(item => item.a_iReinforce)!);
    }

    // The weapon is more important than other gear, so it is upgraded first.
    private int Need(KQ_GearItem item) => item.GetCoreLevel() - (item == Worn[0] ? 10 : 0);

    /// <summary>
    /// Reinforces the item if there is no risk, and only with resources that the next upgrades do not need.
    /// </summary>
    private void Reinforce(KQ_GearItem item)
    {
        if (
            item.a_iReinforce >= Reinforcement.FirstRiskyStep
            || KQ_ReinforceData.GetData(item.a_iReinforce + 1) is not { } next
            || !Reinforcement.HasGradeFor(item, next)
        )
        {
            return;
        }
        List<int> lacking =
        [
            .. Enumerable.Repeat(TicketB, (int)Math.Max(0, next.a_btTicket_B - Account.GetResources(ticket_B))),
            .. Enumerable.Repeat(TicketC, (int)Math.Max(0, next.a_btTicket_C - Account.GetResources(ticket_C))),
        ];
        long price = next.a_iGoldCost + lacking.Sum(id => (long)KQ_ShopMGR.a_inst.GetShopData(id)!.a_iCostumeID);
        if (price + 2L * Worn.Max(Smithing.GetAdvancePrice) > Account.a_lGold)
            return;
        lacking.ForEach(id => Call(Account.DoAPI_SHOP_PURCHASE(id, null)));
        Call(Account.DoAPI_REINFORCE(item.a_lGUID, (int)ticket_B, (int)ticket_C, 0));
    }

    private void Learn()
    {
        var skills = Hero
            .a_dicSKILLs.Values.Where(skill =>
                skill.GetSkillGROUP()
                    is not (
                        KQ_SkillGroup.Active_Ancient
                        or KQ_SkillGroup.Passive_Ancient_1
                        or KQ_SkillGroup.Passive_Ancient_2
                    )
            )
            .ToList();
        foreach (var skill in skills)
        {
            var row = skill.a_vCharSkillData!;
            bool hasSlot = row.a_eGroup is >= KQ_SkillGroup.TakeDown and <= KQ_SkillGroup.Linked_Stun;
            if (hasSlot && Hero.GetBySkillGroups(row.a_eGroup).Any(Hero.IsEquippedSkills))
                continue;
            if (!skill.a_IsLearning && skill.CanLearn(Hero.a_iLevel) && row.a_iUseGoldLearn <= Account.a_lGold)
                Call(Account.DoAPI_SKILL_LEARN(skill, KQ_AccountCtrl.PayGold));
            if (skill.a_IsLearning && hasSlot)
                Call(Account.DoAPI_SKILL_EQUIP(skill, true));
        }

        // Raise the cheapest skills first, and never spend more than a tenth of the gold.
        var raises =
            from skill in skills
            where
                skill.a_IsLearning
                && (
                    Hero.IsEquippedSkills(skill)
                    || skill.GetSkillGROUP() is < KQ_SkillGroup.TakeDown or > KQ_SkillGroup.Linked_Stun
                )
            from stat in Enumerable.Range(0, skill.a_iSkillLevel?.Length ?? 0)
            where
                skill.StatAt(stat) != SkillRules.UnusedStat
                && skill.GetSkillLevel(stat) < skill.GetMaximumLevel()
                && skill.CalcStatCanLearning(stat, Hero.a_iLevel)
            let price = skill.GetNeedGold(stat)
            orderby price
            select (skill, stat, price);
        foreach (
            var (skill, stat, _) in raises.Take(4).ToList().TakeWhile(raise => raise.price * 10 <= Account.a_lGold)
        )
        {
            Call(Account.DoAPI_SKILL_STATUP(skill, (byte)stat, KQ_AccountCtrl.PayGold, false));
        }
    }

    private void Call(IEnumerator call)
    {
        player.Run(call);
        Count();
    }

    private void Count()
    {
        (Sums.GoldIn, Sums.GoldOut) = (
            Sums.GoldIn + Math.Max(0, Account.a_lGold - gold),
            Sums.GoldOut + Math.Max(0, gold - Account.a_lGold)
        );
        (Sums.OdinIn, Sums.OdinOut) = (
            Sums.OdinIn + Math.Max(0, Account.a_lOdin - odin),
            Sums.OdinOut + Math.Max(0, odin - Account.a_lOdin)
        );
        (gold, odin) = (Account.a_lGold, Account.a_lOdin);
    }

    public readonly record struct Run(int Stage, float Seconds, int Stars, float LowestLife);

    public sealed class Tally
    {
        public List<Run> Runs { get; } = [];

        public IEnumerable<Run> Won => Runs.Where(run => run.Stars > 0);

        /// <summary>Stages that were given up at their last time limit.</summary>
        public List<int> Overlong { get; } = [];

        /// <summary>Time spent waiting for adventure points.</summary>
        public TimeSpan Waited { get; set; }

        public long GoldIn { get; set; }

        public long GoldOut { get; set; }

        public long OdinIn { get; set; }

        public long OdinOut { get; set; }
    }
}
