using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Simulates a sensible player of the campaign, who fights with automatic play and does the rest through the real
/// calls.
/// </summary>
/// <param name="visitsSmith">True if the player levels up, upgrades and reinforces the hero's gear.</param>
/// <param name="isWantedPrize">
/// Selects the item that the player gets from a Royal Draw, paid with the odin of the first mail. If null, the player
/// keeps the odin.
/// </param>
public sealed class Adventurer(
    Scenario scenario,
    Player player,
    bool visitsSmith,
    Func<KQ_GearItem, bool>? isWantedPrize = null
)
{
    // Shop ids.
    private const int RoyalDraw = 1005;
    private const int TicketC = 2031;
    private const int TicketB = 2032;

    /// <summary>
    /// A pack of upgrade stones. There is one for each element, and their shop ids follow each other.
    /// </summary>
    private static readonly (int FirstId, int Count, int PriceInOdin) StonePack = (2011, 20, 30);

    /// <summary>Shop ids of the potion packs, and their prices in gold.</summary>
    private static readonly (int Id, long Price)[] PotionPacks = [(3005, 8000), (3004, 2000)];

    private long lastGold = player.Account.a_lGold;
    private long lastOdin = player.Account.a_lOdin;
    private int levelAtLastMail;

    /// <summary>True if the potions left after the last fight could not restore the hero's full health.</summary>
    private bool isShortOfPotions;

    /// <summary>
    /// Advice that the result window gave after the last <see cref="FightByHand"/>, or an empty string after a victory.
    /// </summary>
    public string Advice { get; private set; } = "";

    /// <summary>What has happened since the test has last set a new tally.</summary>
    public Tally Tally { get; set; } = new();

    public KQ_CharacterDB Hero => player.HeroRecord;

    /// <summary>Average level of the equipped gear. An empty slot counts as 0.</summary>
    public double GearLevel => EquippedItems.Sum(item => item.GetCoreLevel()) / (double)KQ_EquipPart.count;

    private KQ_AccountCtrl Account => player.Account;

    private List<KQ_GearItem> EquippedItems =>
        [
            .. Enumerable
                .Range(0, (int)KQ_EquipPart.count)
                .Select(part => Hero.GetGearItem((KQ_EquipPart)part))
                .OfType<KQ_GearItem>(),
        ];

    private List<KQ_GearItem> SpareItems => [.. Hero.a_vITEMs.OfType<KQ_GearItem>().Except(EquippedItems)];

    /// <summary>Seconds on the clock of the current fight.</summary>
    private float FightSeconds => player.Stage.a_vGamePanel!.a_fTimer;

    /// <summary>
    /// Waits until the player has enough adventure points, and enters the stage. The clock advances one point at a
    /// time, because the game adds only one point per update.
    /// </summary>
    public void Enter(KQ_StageData stage)
    {
        var timeForOnePoint = TimeSpan.FromMinutes(KQ_ResourceData.GetData(adv_point)!.a_iChargeTime);
        while (Account.a_lAdventurePoint < stage.a_lUseAdventurePoint)
        {
            scenario.AdvanceClock(timeForOnePoint);
            player.Step(2);
            Tally.Waited += timeForOnePoint;
        }

        player.EnterStage(stage.a_iID);
    }

    /// <summary>
    /// Plays the stage with automatic play, and returns the stars of the run, or 0 if it was lost. Gives up after the
    /// last time limit.
    /// </summary>
    public int PlayAutomatically(KQ_StageData stage)
    {
        Enter(stage);
        float lowestHealth = FightUntilResultOrTimeLimit(stage);

        float seconds = FightSeconds;
        if (!player.HasResultWindow)
        {
            player.HeroInStage.Start(player.HeroInStage.OnDIE());
            player.Fight();
            Tally.GivenUpStages.Add(stage.a_iID);
        }

        var window = player.Stage.a_vResultUI!;
        int stars = window.a_bDieUI ? 0 : 3 - (int)stage.CalcResult((long)seconds);
        Tally.Runs.Add(new Run(stage.a_iID, seconds, stars, lowestHealth));
        if (window.a_bDieUI)
            window.DeathToFail();
        LeaveStage();
        UpdateTally();
        return stars;
    }

    /// <summary>Plays the stage, and returns the hero's lowest health in percent, or 0 if the hero died.</summary>
    /// <param name="stage">The stage to enter, play and leave.</param>
    /// <param name="hands">Controls the hero by keyboard. If null, automatic play fights.</param>
    /// <param name="cannotDie">
    /// True to keep the hero at full health, so that a player who has lost the stage can go on to the next.
    /// </param>
    public int FightByHand(KQ_StageData stage, Hands? hands, bool cannotDie = false)
    {
        Enter(stage);
        var hero = player.HeroInStage;
        float lowestHealth = 100;
        player.Stepped += WatchHealth;
        if (hands == null)
            player.Fight();
        else
            player.Fight(hands);
        player.Stepped -= WatchHealth;

        var window = player.Stage.a_vResultUI!;
        bool isLost = window.a_bDieUI;
        if (isLost)
            window.DeathToFail();
        Advice = isLost ? player.TextOf("failed") : "";
        LeaveStage();
        return isLost ? 0 : Math.Max(1, (int)lowestHealth);

        void WatchHealth(float seconds)
        {
            if (cannotDie)
                hero.SetHP(hero.a_iMaxHP);
            lowestHealth = Math.Min(lowestHealth, hero.a_fHPpercentage);
        }
    }

    public void ClaimFirstClearReward(KQ_StageData stage)
    {
        if (stage.a_vExtraRewardDATA != null)
            Call(Account.DoAPI_GET_ADDITIONAL_REWARDS(stage.a_iID, onFinish: null));
    }

    /// <summary>
    /// Does what players do between two stages: claims mail and missions, buys potions, improves the hero, and sells
    /// items.
    /// </summary>
    public void PrepareNextStage()
    {
        bool isFirstVisit = levelAtLastMail == 0;
        if (isFirstVisit || Hero.a_iLevel / 5 != levelAtLastMail / 5)
            ClaimMail();
        levelAtLastMail = Hero.a_iLevel;
        foreach (var mission in KQ_MissionMGR.a_inst.Missions.Where(mission => mission.a_bClaimable).ToList())
            Claim(mission);

        BuyPotions();
        EquipBestItems();
        if (visitsSmith)
            VisitSmith();
        SellSpareItems();
        LearnSkills();
        LevelUpSkills();
    }

    /// <summary>Equips every item that is better than the current one.</summary>
    public void EquipBestItems()
    {
        var bestItems = SpareItems
            .Where(item => Hero.CheckClassCode(item.a_vItemData!.a_iClassCode))
            .GroupBy(item => item.a_vItemData!.a_eEquipPartID)
            .Select(items => items.MaxBy(RateItem)!);
        foreach (var item in bestItems)
        {
            var part = item.a_vItemData!.a_eEquipPartID;
            var equipped = Hero.GetGearItem(part);
            bool isBetter = equipped == null || RateItem(item) > RateItem(equipped);
            if (part < KQ_EquipPart.count && isBetter)
                Call(Account.DoAPI_SHIFTITEM_EQUIP(item.a_lGUID, equipped?.a_lGUID ?? 0, vFinish: null));
        }
    }

    /// <summary>
    /// Lets automatic play fight, and drinks potions at low health. Returns the hero's lowest health in percent.
    /// </summary>
    private float FightUntilResultOrTimeLimit(KQ_StageData stage)
    {
        const float LowHealth = 25;
        var hero = player.HeroInStage;
        var potions = Scenes.Find<KQ_PotionCtrl>();
        float lowestHealth = 100;
        Hero.a_eAutoType = KQ_AutoPlayType.use_active;

        // Nothing in a fight waits for another thread, so the frames run without a pause.
        for (int frame = 0; !IsOver(); frame++)
        {
            if (frame * Player.FightFrameSeconds > stage.a_vTimeLimit[2] * 10)
                player.Fail($"The clock of stage {stage.a_iID} stands still");
            player.Step(1, Player.FightFrameSeconds);

            // The intro shows messages, which the player has to close.
            if (stage.a_iID == StageIds.Intro && frame % 8 == 0 && !IsOver() && player.CanTap("next"))
                player.Tap("next");

            lowestHealth = Math.Min(lowestHealth, hero.a_fHPpercentage);
            if (hero.a_fHPpercentage < LowHealth)
                potions?.DoUsingPotion();
        }

        return lowestHealth;

        bool IsOver() => player.Stage.a_vResultUI.Exists() || FightSeconds > stage.a_vTimeLimit[2];
    }

    // Players who upgrade their gear know that a higher grade is worth a few levels more than the item shows.
    private int RateItem(KQ_GearItem item) => item.GetCoreLevel() + (visitsSmith ? 2 * (int)item.a_eGrade : 0);

    private void LeaveStage()
    {
        bool allowsPotions = player.Stage.a_vStageDB!.a_vStageData!.a_btServiceablePotion > 0;
        float healthOfPotions = Account.a_iHPPotion * KQ_FormulaData.GetRecoveryAmountPerPotion();
        isShortOfPotions = allowsPotions && healthOfPotions < player.HeroInStage.a_iMaxHP;
        player.LeaveStage();
    }

    /// <summary>Buys up to two potion packs if the last fight showed that potions are running out.</summary>
    private void BuyPotions()
    {
        for (int bought = 0; isShortOfPotions && bought < 2; bought++)
        {
            int pack = Array.Find(PotionPacks, pack => pack.Price <= Account.a_lGold).Id;
            if (pack != 0)
                Call(Account.DoAPI_SHOP_PURCHASE(pack, OnFinish: null));
        }
    }

    private void SellSpareItems()
    {
        const int Batch = KQ_AccountCtrl.ItemsPerSaleBatch;
        var items = SpareItems;
        if (items.Count >= Batch * 2)
            Call(Account.DoAPI_ITEM_SELL(Batch, [.. items.Take(Batch).Select(item => item.a_lGUID)]));
    }

    private void Claim(KQ_MissionBase mission)
    {
        // Some missions pay upgrade stones, and the player chooses the element. The weapon needs them most.
        bool hasChoice = mission.a_vMissionData.a_eRewardType == KQ_MissionRewardType.UpgradeStone_bundle;
        int element = hasChoice ? 1 + (int)EquippedItems[0].GetElementType(false) % 5 : KQ_MissionData.NoElement;
        bool isPaid = false;
        Call(Account.DoAPI_MISSION_GETREWARD(mission, (byte)element, () => isPaid = true));
        if (!isPaid)
            player.Fail($"Mission {mission.a_vMissionData.a_iID} was not paid");
    }

    private void ClaimMail()
    {
        var mailbox = KQ_MailMGR.a_inst;
        Call(Account.DoAPI_LOAD_MAIL(null));
        mailbox.Select(mailbox.a_vMail);
        Call(Account.DoAPI_MAIL_GETREWARD(vLetterBox: null, onFinish: null));
        bool isFirstMail = levelAtLastMail == 0;
        if (isWantedPrize != null && isFirstMail)
            BuyRoyalDraw(isWantedPrize);
    }

    private void BuyRoyalDraw(Func<KQ_GearItem, bool> isWanted)
    {
        long account = Account.a_lSerialNO;
        scenario.SeedRandomSoThat(() =>
        {
            var hero = Service.Hero.FindCurrent(scenario.Service, account)!;
            var draw = Service.Catalogue.Find(scenario.Service, RoyalDraw)!;
            return isWanted(Service.Catalogue.DrawPrizes(hero, draw)[0].Item!);
        });
        Call(Account.DoAPI_SHOP_PURCHASE(RoyalDraw, OnFinish: null));
    }

    private void VisitSmith()
    {
        LevelUpItems();
        UpgradeItems();
        Reinforce(EquippedItems.MinBy(item => item.a_iReinforce)!);
    }

    /// <summary>Uses each spare item as material for the equipped item that needs it most.</summary>
    private void LevelUpItems()
    {
        foreach (var material in SpareItems)
        {
            var target = EquippedItems.Where(Growth.CanGrow).MinBy(GetLevelForSmith);
            if (target == null || Growth.GetPrice(target, material, bOdin: false) > Account.a_lGold)
                continue;

            long[] materials = [material.a_lGUID, .. new long[Growth.MaxMaterials - 1]];
            Call(Account.DoAPI_ITEM_GROW(bCash: false, bTutorial: false, target.a_lGUID, iMatCnt: 1, materials));
        }
    }

    /// <summary>Raises the grade of items, and buys missing upgrade stones with odin.</summary>
    private void UpgradeItems()
    {
        foreach (var item in EquippedItems.Where(Smithing.CanAdvance).OrderBy(GetLevelForSmith))
        {
            int element = (int)item.GetElementType(bCostumeApplied: false);
            int neededStones = Smithing.GetGradeRow(item).a_iGradeupItem;
            long missingStones = neededStones - Account.GetResources(fire_halcon + element);
            long packs = (missingStones + StonePack.Count - 1) / StonePack.Count;
            bool canPay =
                Smithing.GetAdvancePrice(item) <= Account.a_lGold && packs * StonePack.PriceInOdin <= Account.a_lOdin;
            if (!canPay)
                continue;

            for (int pack = 0; pack < packs; pack++)
                Call(Account.DoAPI_SHOP_PURCHASE(StonePack.FirstId + element, OnFinish: null));
            if (Account.GetResources(fire_halcon + element) >= neededStones)
                Call(Account.DoAPI_ITEM_ADVANCE(item.a_lGUID));
        }
    }

    /// <summary>
    /// Returns the level by which the player chooses the next item to improve, lowest first. The weapon is more
    /// important than other gear.
    /// </summary>
    private int GetLevelForSmith(KQ_GearItem item) => item.GetCoreLevel() - (item == EquippedItems[0] ? 10 : 0);

    /// <summary>
    /// Reinforces the item if there is no risk, and only with resources that the next upgrades do not need.
    /// </summary>
    private void Reinforce(KQ_GearItem item)
    {
        var next = KQ_ReinforceData.GetData(item.a_iReinforce + 1);
        bool isRisky = item.a_iReinforce >= Reinforcement.FirstRiskyStep;
        if (isRisky || next == null || !Reinforcement.HasGradeFor(item, next))
            return;

        int missingB = (int)Math.Max(0, next.a_btTicket_B - Account.GetResources(ticket_B));
        int missingC = (int)Math.Max(0, next.a_btTicket_C - Account.GetResources(ticket_C));
        List<int> purchases = [.. Enumerable.Repeat(TicketB, missingB), .. Enumerable.Repeat(TicketC, missingC)];

        // The price of the tickets is not counted here.
        long goldForUpgrades = 2L * EquippedItems.Max(Smithing.GetAdvancePrice);
        if (next.a_iGoldCost + goldForUpgrades > Account.a_lGold)
            return;

        purchases.ForEach(id => Call(Account.DoAPI_SHOP_PURCHASE(id, OnFinish: null)));
        Call(Account.DoAPI_REINFORCE(item.a_lGUID, (int)ticket_B, (int)ticket_C, btBack: 0));
    }

    private static bool IsAncientForce(KQ_CharSkillBase skill) =>
        skill.GetSkillGROUP()
            is KQ_SkillGroup.Active_Ancient
                or KQ_SkillGroup.Passive_Ancient_1
                or KQ_SkillGroup.Passive_Ancient_2;

    /// <summary>Returns true for skills that work only in one of the hero's slots. All others always work.</summary>
    private static bool NeedsSlot(KQ_SkillGroup group) =>
        group is >= KQ_SkillGroup.TakeDown and <= KQ_SkillGroup.Linked_Stun;

    /// <summary>Learns and equips skills, one for each slot.</summary>
    private void LearnSkills()
    {
        foreach (var skill in Hero.a_dicSKILLs.Values.Where(skill => !IsAncientForce(skill)).ToList())
        {
            var row = skill.a_vCharSkillData!;
            bool needsSlot = NeedsSlot(row.a_eGroup);
            if (needsSlot && Hero.GetBySkillGroups(row.a_eGroup).Any(Hero.IsEquippedSkills))
                continue;

            if (!skill.a_IsLearning && skill.CanLearn(Hero.a_iLevel) && row.a_iUseGoldLearn <= Account.a_lGold)
                Call(Account.DoAPI_SKILL_LEARN(skill, KQ_AccountCtrl.PayGold));
            if (skill.a_IsLearning && needsSlot)
                Call(Account.DoAPI_SKILL_EQUIP(skill, isEquip: true));
        }
    }

    /// <summary>Levels up the four cheapest skills, but never spends more than a tenth of the gold on one.</summary>
    private void LevelUpSkills()
    {
        var levelUps =
            from skill in Hero.a_dicSKILLs.Values
            where !IsAncientForce(skill) && skill.a_IsLearning
            where Hero.IsEquippedSkills(skill) || !NeedsSlot(skill.GetSkillGROUP())
            from stat in Enumerable.Range(0, skill.a_iSkillLevel?.Length ?? 0)
            where skill.StatAt(stat) != SkillRules.UnusedStat
            where skill.GetSkillLevel(stat) < skill.GetMaximumLevel()
            where skill.CalcStatCanLearning(stat, Hero.a_iLevel)
            let price = skill.GetNeedGold(stat)
            orderby price
            select (skill, stat, price);
        foreach (var (skill, stat, price) in levelUps.Take(4).ToList())
        {
            if (price * 10 > Account.a_lGold)
                break;
            Call(Account.DoAPI_SKILL_STATUP(skill, (byte)stat, KQ_AccountCtrl.PayGold, bTutorial: false));
        }
    }

    private void Call(IEnumerator call)
    {
        player.Run(call);
        UpdateTally();
    }

    /// <summary>Adds what the player has earned or spent since the last update.</summary>
    private void UpdateTally()
    {
        Tally.EarnedGold += Math.Max(0, Account.a_lGold - lastGold);
        Tally.SpentGold += Math.Max(0, lastGold - Account.a_lGold);
        Tally.EarnedOdin += Math.Max(0, Account.a_lOdin - lastOdin);
        Tally.SpentOdin += Math.Max(0, lastOdin - Account.a_lOdin);
        lastGold = Account.a_lGold;
        lastOdin = Account.a_lOdin;
    }
}

/// <summary>One automatic run of an <see cref="Adventurer"/>.</summary>
/// <param name="Stars">The stars of the victory, or 0 after a defeat.</param>
/// <param name="LowestHealth">The hero's lowest health in percent.</param>
public sealed record Run(int Stage, float Seconds, int Stars, float LowestHealth)
{
    public int Chapter => Stage / 10000;
}

/// <summary>What an <see cref="Adventurer"/> has played, earned and spent.</summary>
public sealed class Tally
{
    public List<Run> Runs { get; } = [];

    public IEnumerable<Run> Victories => Runs.Where(run => run.Stars > 0);

    /// <summary>Stages that were given up at their last time limit.</summary>
    public List<int> GivenUpStages { get; } = [];

    /// <summary>Time spent waiting for adventure points.</summary>
    public TimeSpan Waited { get; set; }

    public long EarnedGold { get; set; }

    public long SpentGold { get; set; }

    public long EarnedOdin { get; set; }

    public long SpentOdin { get; set; }
}
