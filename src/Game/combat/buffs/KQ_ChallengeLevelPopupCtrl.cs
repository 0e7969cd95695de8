namespace Orvane.Game;

/// <summary>
/// Popup of the level challenge, in which the player must reach a level within a given time. It shows the bonuses of
/// the challenge's buff, and what the player gets at the next level goal.
/// </summary>
public class KQ_ChallengeLevelPopupCtrl : KQ_SimpleComp
{
    private const int ChallengeBuff = (int)KQ_BuffID.ChallengeLevel100;

    [TextKey]
    private const string LevelKey = "text_key_ui_format_achieve_level";

    /// <summary>Parent of the rewards.</summary>
    [Needed]
    public Grid m_vGrid = null!;

    /// <summary>Labels of the popup. The index is a value of <see cref="Labels"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>Icon of the buff.</summary>
    public KQ_IconCtrl? m_vIcon;

    public enum Labels
    {
        Title,
        Time,
        Explain,
        NextMission,
        Stage,
    }

    private static List<KQ_ShopBase> ShopPackages =>
        KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(KQ_ShopTabType.package) ?? [];

    public Label? GetLabel(Labels eLabel) => m_vLabels.At((int)eLabel);

    public void Init(int iBuffID) => Start(OnInit(iBuffID));

    /// <summary>Loads the shop, which contains the rewards, and then fills the popup.</summary>
    public IEnumerator OnInit(int iBuffID)
    {
        yield return Account.LoadShopDataFromAPI(vWaitUI: null);

        // The player may have closed the popup in the meantime.
        if (this.Exists())
            InitProcess(iBuffID);
    }

    /// <summary>
    /// Fills the popup with the level challenge. Two buffs belong to it: one lasts as long as the challenge, and the
    /// other has the bonuses.
    /// </summary>
    /// <param name="iBuffID">Id of the buff that lasts as long as the challenge.</param>
    public void InitProcess(int iBuffID)
    {
        var vBuffs = Account.GetCharacterDB()?.a_vBuffCMD;
        if (vBuffs?.GetBuff(iBuffID) is not { } vChallenge)
            return;

        SetTitle(vChallenge.a_fDuration);
        if (vChallenge.a_vData == null)
            return;

        m_vIcon.OrNull()?.SetImage(vChallenge.a_vData.a_eImageType);
        ShowNextGoal();

        var vBonusBuff = vBuffs.GetBuff(KQ_BuffData.Type.ChallengeLevel100);
        ShowBonuses(vBonusBuff);
    }

    /// <param name="vBonuses">The buff with the bonuses. Null as long as the hero has reached no goal.</param>
    private void ShowBonuses(KQ_Buff? vBonuses)
    {
        if (vBonuses?.a_vData is not { } vData)
        {
            ResetFormatKEY(GetLabel(Labels.Explain), "text_key_ui_challenge_next_target");
            return;
        }

        SetRemainTime(vBonuses.a_fDuration, vData.a_iLimitLevel);
        GetLabel(Labels.Explain).OrNull()?.Text = vData.GetAllOptionText();
        GetLabel(Labels.Stage).OrNull()?.Text = vData.GetApplyStageText();
    }

    /// <summary>Shows the title, which contains the days or hours that are left.</summary>
    public void SetTitle(float fSeconds)
    {
        var vLeft = TimeSpan.FromSeconds(fSeconds);
        var iDaysOrHours = vLeft.Days > 0 ? vLeft.Days : vLeft.Hours;
        ResetFormatKEY(GetLabel(Labels.Title), "text_key_ui_format_challenge_level", iDaysOrHours);
    }

    /// <summary>Shows when the buff ends: after this time, or when the hero reaches this level.</summary>
    public void SetRemainTime(float fSeconds, int iLevel)
    {
        var strLeft = TextFormatter.DurationInLargestUnit(TimeSpan.FromSeconds(fSeconds));
        ResetFormatKEY(GetLabel(Labels.Time), "text_key_ui_format_or", strLeft, new LocalizedText(LevelKey, iLevel));
    }

    /// <summary>Shows what the player gets at a level goal. Each reward is an entry of the shop.</summary>
    /// <param name="iGroupID">Group of the rewards in the shop table.</param>
    /// <param name="iLevel">Level goal. The rewards have it as their rank.</param>
    public void SetRewardItem(int iGroupID, int iLevel)
    {
        foreach (var vEntry in ShopPackages)
        {
            var vGoods = vEntry.a_vShopData;
            if (vGoods.a_iGroupID != iGroupID || vGoods.a_iRank != iLevel)
                continue;

            if (vGoods.a_eGoodsType == KQ_ShopGoodsType.buff)
                AddBuffBonuses(vGoods.a_btBuffID);
            else
                AddGoods(vGoods);
        }

        m_vGrid.RepositionNow();
    }

    public KQ_MercenaryResultItemCtrl? CreateItem() =>
        CurrentScreen?.AddItem<KQ_MercenaryResultItemCtrl>(KQ_Constant.m_strChallengeLevelItemUI, m_vGrid.Owner);

    private void ShowNextGoal()
    {
        var vPackage = ShopPackages.Find(vGoods => vGoods.a_vShopData.a_btBuffID == ChallengeBuff);
        if (vPackage == null)
            return;

        SetRewardItem(vPackage.a_vShopData.a_iGroupID, vPackage.a_iPackageLevel);
        ResetFormatKEY(GetLabel(Labels.NextMission), LevelKey, vPackage.a_iPackageLevel);
    }

    private void AddGoods(KQ_ShopData vGoods)
    {
        var eResource = KQ_ResourceData.GetResourceType(vGoods.a_eGoodsType);
        CreateItem().OrNull()?.ResetDATA(eResource, vGoods.a_iCount, vGoods.a_iID);
    }

    private void AddBuffBonuses(int iBuffID)
    {
        foreach (var iOptionID in BuffLinkData.a_dicBuffLinkData.GetValueOrDefault(iBuffID) ?? [])
        {
            var vOption = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffOptionData>(KQ_ChartType.BuffOption, iOptionID);
            if (vOption != null)
                CreateItem().OrNull()?.ResetBuff(ChallengeBuff, vOption.a_strOptionKEY, vOption.a_fRate);
        }
    }
}
