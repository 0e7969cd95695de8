namespace Orvane.Game;

/// <summary>A hint for this kind of stage, perhaps with a way into the shop: drawn by lot.</summary>
public class KQ_ResultGuideCtrl : KQ_SimpleComp
{
    public SceneObject? m_vMoveShopBtn;

    /// <summary>Grows with the text; whatever is anchored to it follows.</summary>
    public Widget? m_vBack;

    [Needed]
    public Label m_vLabel = null!;

    private const float m_fMargins = 24;
    private const float m_fLeastHeight = 64;

    private KQ_BannerGuideData? m_vGuideData;
    private KQ_ResultCtrl? m_vResultCtrl;
    private KQ_StageData? m_vStageData;

    public void ResetITEM(KQ_ResultCtrl vResultCtrl, KQ_StageData vStageData, bool bPause)
    {
        (m_vResultCtrl, m_vStageData) = (vResultCtrl, vStageData);
        var vCharts = KQ_GlobalChartMGR.a_inst;
        var bInFight = bPause && StageMode.Get(vStageData) is not FieldMode;
        var vHints = vCharts
            .GetRows<KQ_BannerGuideData>(KQ_ChartType.BannerGuide)
            .Where(vHint => CheckDATA(vHint, vCharts.a_vAccountCtrl.GetServerDateNow(), bInFight))
            .ToList();
        Owner.SetActive(vHints.Count > 0);
        if (vHints.Count == 0)
            return;

        m_vGuideData = vHints[KQ_Util.Random(vHints.Count)];
        m_vMoveShopBtn.OrNull()?.SetActive(m_vGuideData.a_btUseShortCut != 0);
        ResetFormatKEY(m_vLabel, m_vGuideData.a_strMessageKey);
        m_vBack.OrNull()?.Height = Math.Max(m_fLeastHeight, m_vLabel.Size.Y + m_fMargins);
    }

    /// <summary>A hint that leads to the shop fits only outside a pause, and while its goods can be bought.</summary>
    public bool CheckDATA(KQ_BannerGuideData? vDATA, DateTime vTIME, bool bPause)
    {
        if (vDATA == null || vDATA.a_btStageType != (byte?)m_vStageData?.a_eType)
            return false;

        return vDATA.a_btUseShortCut == 0
            || (
                !bPause && GoodsOf(vDATA) is { a_vShopData.a_bEnable: true } vGoods && vTIME >= vGoods.a_dtEnableBuyTime
            );
    }

    public void OnClickShopBtn(KQ_SceneLoader? vLoader) =>
        CurrentScreen?.AskToConfirm(
            Localization.Get("text_key_ui_move_shop_msg"),
            CreateEventDelegate(this, nameof(MoveShop), [vLoader])
        );

    [Harmless]
    public void MoveShop(KQ_SceneLoader? vLoader)
    {
        if (
            !m_vResultCtrl.Exists()
            || !vLoader.Exists()
            || m_vGuideData is not { a_btUseShortCut: > 0, a_iIndex: > 0 } vHint
        )
        {
            return;
        }

        (KQ_ShopMGR.a_inst.a_eShopCallTabType, KQ_ShopMGR.a_inst.a_iShopPakegeIndex) = (TabOf(vHint), vHint.a_iIndex);
        m_vResultCtrl.LeaveForShop(vLoader);
    }

    private static KQ_ShopBase? GoodsOf(KQ_BannerGuideData vHint) =>
        KQ_ShopMGR
            .a_inst.a_dicShop.GetValueOrDefault(TabOf(vHint))
            ?.Find(vEntry => vEntry.a_vShopData.a_iID == vHint.a_iIndex);

    private static KQ_ShopTabType TabOf(KQ_BannerGuideData vHint) => (KQ_ShopTabType)(vHint.a_btUseShortCut - 1);
}
