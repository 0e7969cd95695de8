namespace Orvane.Dev;

/// <summary>
/// The developers' scene "dev_rewards": the reward, value-change and where-to-get popups in each of their states.
/// </summary>
public sealed class RewardShowcase : KQ_UIBase
{
    private const int AncientSet = 21101;
    private const int OtherAncientSet = 23104;
    private const int SoulCooldown = 4510;

    /// <summary>The link whose list is filled with every kind of place.</summary>
    [Needed]
    public KQ_LinkResourceCtrl m_vLink = null!;

    private static KQ_CharacterDB Hero => SampleGame.Account.GetCharacterDB()!;

    public void ShowLetter(KQ_ResourceType eType, int iCount) =>
        OpenRewardInfoCTRL().OrNull()?.ResetLetterReward(eType, 0, iCount);

    public void ShowMission(KQ_MissionRewardType eType, int iGroupID, int iCount)
    {
        var vRow = new KQ_MissionData();
        vRow.Load(Row(("btRewardType", (int)eType), ("iRewardGroupID", iGroupID)));
        OpenRewardInfoCTRL().OrNull()?.ResetMissionReward(new KQ_MissionBase(vRow), iCount);
    }

    public void ShowBuff(int iBuffID, int iSeconds)
    {
        Follow(AncientSet, false);
        Hero.a_vBuffCMD.AddBuff(iBuffID, iSeconds, 0);
        OpenRewardInfoCTRL().OrNull()?.InitBuff(iBuffID);
    }

    public void ShowSoul(bool bLiberated)
    {
        Follow(AncientSet, bLiberated);
        var vRecord = Row(("BuffID", (int)KQ_BuffID.AncientSoul));
        KQ_JSONCtrl.Set(vRecord, "Cool", SampleGame.Account.GetServerDateNow().AddSeconds(SoulCooldown));
        Hero.a_vBuffCMD.AddBuffDB(vRecord);
        OpenRewardInfoCTRL().OrNull()?.InitNoBuff(KQ_NoBuff.AncientSoul);
    }

    public void ShowForce(bool bWorn)
    {
        foreach (var vRow in KQ_ItemData.a_vBookItemData.Where(vRow => vRow.a_iSetGroup == AncientSet))
            Hero.EquipGEAR(KQ_ItemBase.CreateItem<KQ_GearItem>(vRow));

        Follow(bWorn ? AncientSet : OtherAncientSet, false);
        OpenRewardInfoCTRL().OrNull()?.InitNoBuff(KQ_NoBuff.AncientForce);
    }

    public void ShowChange(string strKEY, int iBefore, int iAfter)
    {
        (m_vDirectValueData.a_strKey, m_vDirectValueData.a_lBeforeValue, m_vDirectValueData.a_lAfterValue) = (
            strKEY,
            iBefore,
            iAfter
        );
        AddDirectValueCtrl(KQ_DirectShowType.count);
    }

    public void ShowRepeat(bool bWithItems)
    {
        var vRun = new KQ_ContinuityReward
        {
            m_lExp = 6000,
            m_lBonusExp = 1500,
            m_lGold = 24000,
            m_lItemSellGold = 1280,
        };
        (bWithItems ? (int[])[0, 0, 0, 12, 5, 2, 0, 1] : []).CopyTo(vRun.m_iGradeCount, 0);
        KQ_AccountMGR.a_inst.a_vContinuityReward = vRun;
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = bWithItems ? (int)KQ_ItemGradeType.rare : KQ_ResMGR.AutoSellOff;
        OnCheckContinuityExploreRsult();
    }

    public void ShowAllPlaces()
    {
        var vRows = KQ_GlobalChartMGR.a_inst.GetRows<KQ_LinkResourceData>(KQ_ChartType.LinkResource);
        m_vLink.OpenPopup([
            .. vRows.DistinctBy(vRow => vRow.a_iStageType).OrderByDescending(vRow => vRow.a_iStageType),
        ]);
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        SampleGame.Begin();
        Start(KQ_ResMGR.a_inst.PrepareSharedPopups());
        Follow(AncientSet, false);
        SampleGame.Account.SetServerDateNow(Time.DeviceNow);
        SampleGame.Account.SetResources(KQ_ResourceType.adv_point, 42);
        SampleGame.Account.SetResources(KQ_ResourceType.daily_key, 1);
        SampleGame.Account.SetResources(KQ_ResourceType.arena_key, 3);
        SampleGame.Account.SetResources(KQ_ResourceType.Territory_key, 2_500_000);
        OnBattleSchedule([18001, 75600, 18000], [900, 1800, 900]);
    }

    private static void Follow(int iSetGroupID, bool bLiberated)
    {
        Hero.ClearAncient();
        Hero.a_dicAncientForce[iSetGroupID] = new KQ_AncientForce(iSetGroupID, true, bLiberated)
        {
            a_eRegPart = (KQ_AncientPartFlag)0b1110111,
        };
    }

    private static JsonNode Row(params (string Column, int Value)[] vCells)
    {
        var vRow = JsonNode.Object();
        foreach (var (strColumn, iValue) in vCells)
            KQ_JSONCtrl.Set(vRow, strColumn, iValue);

        return vRow;
    }
}
