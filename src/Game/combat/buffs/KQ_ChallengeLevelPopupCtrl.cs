namespace Orvane.Game;

/// <summary>
/// The challenge of reaching a level in time: its buff, and what the shop's package holds at the next step.
/// </summary>
public class KQ_ChallengeLevelPopupCtrl : KQ_SimpleComp
{
    private const int ChallengeBuff = (int)KQ_BuffID.ChallengeLevel100;

    [TextKey]
    private const string LevelKey = "text_key_ui_format_achieve_level";

    [Needed]
    public Grid m_vGrid = null!;

    /// <summary>By <see cref="Labels"/>.</summary>
    public Label?[]? m_vLabels;

    public KQ_IconCtrl? m_vIcon;

    public enum Labels
    {
        Title,
        Time,
        Explain,
        NextMission,
        Stage,
    }

    private static List<KQ_ShopBase> Packages =>
        KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(KQ_ShopTabType.package) ?? [];

    public Label? GetLabel(Labels eLabel) => m_vLabels.At((int)eLabel);

    public void Init(int iBuffID) => Start(OnInit(iBuffID));

    public IEnumerator OnInit(int iBuffID)
    {
        yield return Account.LoadShopDataFromAPI(null);

        // The player may have closed it meanwhile.
        if (this.Exists())
            InitProcess(iBuffID);
    }

    public void InitProcess(int iBuffID)
    {
        var vBuffs = Account.GetCharacterDB()?.a_vBuffCMD;
        if (vBuffs?.GetBuff(iBuffID) is not { } vBuff)
            return;

        SetTitle(vBuff.a_fDuration);
        if (vBuff.a_vData == null)
            return;

        m_vIcon.OrNull()?.SetImage(vBuff.a_vData.a_eImageType);
        if (Packages.Find(vGoods => vGoods.a_vShopData.a_btBuffID == ChallengeBuff) is { } vPackage)
        {
            SetRewardItem(vPackage.a_vShopData.a_iGroupID, vPackage.a_iPackageLevel);
            ResetFormatKEY(GetLabel(Labels.NextMission), LevelKey, vPackage.a_iPackageLevel);
        }

        if (vBuffs.GetBuff(KQ_BuffData.Type.ChallengeLevel100) is not { a_vData: { } vRow } vRunning)
        {
            ResetFormatKEY(GetLabel(Labels.Explain), "text_key_ui_challenge_next_target");
            return;
        }

        SetRemainTime(vRunning.a_fDuration, vRow.a_iLimitLevel);
        GetLabel(Labels.Explain).OrNull()?.Text = vRow.GetAllOptionText();
        GetLabel(Labels.Stage).OrNull()?.Text = vRow.GetApplyStageText();
    }

    public void SetTitle(float fSeconds)
    {
        var vLeft = TimeSpan.FromSeconds(fSeconds);
        ResetFormatKEY(
            GetLabel(Labels.Title),
            "text_key_ui_format_challenge_level",
            vLeft.Days > 0 ? vLeft.Days : vLeft.Hours
        );
    }

    public void SetRemainTime(float fSeconds, int iLevel)
    {
        var strLeft = TextFormatter.LargestUnit(TimeSpan.FromSeconds(fSeconds));
        ResetFormatKEY(GetLabel(Labels.Time), "text_key_ui_format_or", strLeft, new LocalizedText(LevelKey, iLevel));
    }

    public void SetRewardItem(int iGroupID, int iLevel)
    {
        foreach (
            var vGoods in Packages
                .Select(vOne => vOne.a_vShopData)
                .Where(vOne => vOne.a_iGroupID == iGroupID && vOne.a_iRank == iLevel)
        )
        {
            if (vGoods.a_eGoodsType != KQ_ShopGoodsType.buff)
            {
                CreateItem()
                    .OrNull()
                    ?.ResetDATA(KQ_ResourceData.GetResourceType(vGoods.a_eGoodsType), vGoods.a_iCount, vGoods.a_iID);
                continue;
            }

            foreach (var iOption in BuffLinkData.a_dicBuffLinkData.GetValueOrDefault(vGoods.a_btBuffID) ?? [])
            {
                if (
                    KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffOptionData>(KQ_ChartType.BuffOption, iOption) is { } vOption
                )
                {
                    CreateItem().OrNull()?.ResetBuff(ChallengeBuff, vOption.a_strOptionKEY, vOption.a_fRate);
                }
            }
        }

        m_vGrid.RepositionNow();
    }

    public KQ_MercenaryResultItemCtrl? CreateItem() =>
        CurrentScreen?.AddItem<KQ_MercenaryResultItemCtrl>(KQ_Constant.m_strChallengeLevelItemUI, m_vGrid.Owner);
}
