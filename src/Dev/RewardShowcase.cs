namespace Orvane.Dev;

/// <summary>
/// The screen of the scene "dev_rewards". Its buttons open the popups that describe rewards and buffs, announce changed
/// values, and list the places where a resource can be found.
/// </summary>
public sealed class RewardShowcase : KQ_UIBase
{
    private const int AncientSet = 21101;
    private const int OtherAncientSet = 23104;
    private const int SoulCooldownSeconds = 4510;

    /// <summary>The button that lists the places where a resource can be found.</summary>
    [Needed]
    public KQ_LinkResourceCtrl m_vLink = null!;

    private static KQ_CharacterDB Hero => SampleGame.Account.GetCharacterDB()!;

    /// <summary>Describes a resource that came by mail.</summary>
    public void ShowLetter(KQ_ResourceType eType, int iCount) =>
        OpenRewardInfoCTRL().OrNull()?.ResetLetterReward(eType, iShopID: 0, iCount);

    /// <summary>Describes the reward of a mission.</summary>
    public void ShowMission(KQ_MissionRewardType eType, int iGroupID, int iCount)
    {
        var vRow = new KQ_MissionData();
        vRow.Load(SampleGame.CreateRow(("btRewardType", (int)eType), ("iRewardGroupID", iGroupID)));
        OpenRewardInfoCTRL().OrNull()?.ResetMissionReward(new KQ_MissionBase(vRow), iCount);
    }

    public void ShowBuff(int iBuffID, int iSeconds)
    {
        SelectAncientSet(AncientSet, bLiberated: false);
        Hero.a_vBuffCMD.AddBuff(iBuffID, iSeconds, iCool: 0);
        OpenRewardInfoCTRL().OrNull()?.InitBuff(iBuffID);
    }

    /// <summary>Describes the ancient soul while it cannot be used yet.</summary>
    public void ShowSoul(bool bLiberated)
    {
        SelectAncientSet(AncientSet, bLiberated);
        var vRecord = SampleGame.CreateRow(("BuffID", (int)KQ_BuffID.AncientSoul));
        KQ_JSONCtrl.Set(vRecord, "Cool", SampleGame.Account.GetServerDateNow().AddSeconds(SoulCooldownSeconds));
        Hero.a_vBuffCMD.AddBuffDB(vRecord);
        OpenRewardInfoCTRL().OrNull()?.InitNoBuff(KQ_NoBuff.AncientSoul);
    }

    /// <summary>Describes the ancient force, with or without the ancient set that it needs.</summary>
    public void ShowForce(bool bWorn)
    {
        foreach (var vRow in KQ_ItemData.a_vBookItemData.Where(vRow => vRow.a_iSetGroup == AncientSet))
            Hero.EquipGEAR(KQ_ItemBase.CreateItem<KQ_GearItem>(vRow));

        SelectAncientSet(bWorn ? AncientSet : OtherAncientSet, bLiberated: false);
        OpenRewardInfoCTRL().OrNull()?.InitNoBuff(KQ_NoBuff.AncientForce);
    }

    /// <summary>Announces that a value has changed.</summary>
    public void ShowChange(string strKEY, int iBefore, int iAfter)
    {
        m_vDirectValueData.a_strKey = strKEY;
        m_vDirectValueData.a_lBeforeValue = iBefore;
        m_vDirectValueData.a_lAfterValue = iAfter;
        AddDirectValueCtrl();
    }

    /// <summary>Shows the total reward of a stage that was played several times in a row.</summary>
    public void ShowRepeat(bool bWithItems)
    {
        var vRun = new KQ_ContinuityReward
        {
            m_lExp = 6000,
            m_lBonusExp = 1500,
            m_lGold = 24000,
            m_lItemSellGold = 1280,
        };
        if (bWithItems)
        {
            // Number of found items of each grade.
            int[] vCounts = [0, 0, 0, 12, 5, 2, 0, 1];
            vCounts.CopyTo(vRun.m_iGradeCount, 0);
        }

        KQ_AccountMGR.a_inst.a_vContinuityReward = vRun;
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = bWithItems ? (int)KQ_ItemGradeType.rare : KQ_ResMGR.AutoSellOff;
        OnCheckContinuityExploreRsult();
    }

    /// <summary>Lists one place of each mode.</summary>
    public void ShowAllPlaces()
    {
        var vRows = KQ_GlobalChartMGR.a_inst.GetRows<KQ_LinkResourceData>(KQ_ChartType.LinkResource);
        m_vLink.OpenPopup([
            .. vRows.DistinctBy(vRow => vRow.a_iStageType).OrderByDescending(vRow => vRow.a_iStageType),
        ]);
    }

    /// <summary>Prepares the sample account, so that the popups have something to show.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        SampleGame.Begin();
        Start(KQ_ResMGR.a_inst.PrepareSharedPopups());
        SelectAncientSet(AncientSet, bLiberated: false);
        SampleGame.Account.SetServerDateNow(Time.DeviceNow);
        SampleGame.Account.SetResources(KQ_ResourceType.adv_point, 42);
        SampleGame.Account.SetResources(KQ_ResourceType.daily_key, 1);
        SampleGame.Account.SetResources(KQ_ResourceType.arena_key, 3);
        SampleGame.Account.SetResources(KQ_ResourceType.Territory_key, 2_500_000);

        // At half past every odd hour, at 21:00, and at half past every even hour: see KQ_BattleSchedule.
        OnBattleSchedule(vStarts: [1800_1, 21 * 3600, 1800_0], vDurations: [900, 1800, 900]);
    }

    /// <summary>Makes an ancient set the only one that the hero has collected.</summary>
    private static void SelectAncientSet(int iSetGroupID, bool bLiberated)
    {
        Hero.ClearAncient();
        Hero.a_dicAncientForce[iSetGroupID] = new KQ_AncientForce(iSetGroupID, bApplying: true, bLiberated)
        {
            // All parts except the fourth one.
            a_eRegPart = (KQ_AncientPartFlag)0b1110111,
        };
    }
}
