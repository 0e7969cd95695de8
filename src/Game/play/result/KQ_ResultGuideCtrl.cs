namespace Orvane.Game;

/// <summary>Hint for this kind of stage, chosen at random. Some hints have a button that leads to the shop.</summary>
public class KQ_ResultGuideCtrl : KQ_SimpleComp
{
    /// <summary>Button that leads to the shop.</summary>
    public SceneObject? m_vMoveShopBtn;

    /// <summary>Background, whose height follows the text.</summary>
    public Widget? m_vBack;

    /// <summary>Text of the hint.</summary>
    [Needed]
    public Label m_vLabel = null!;

    private const float m_fMargins = 24;
    private const float m_fLeastHeight = 64;

    private KQ_BannerGuideData? m_vGuideData;
    private KQ_ResultCtrl? m_vResultCtrl;
    private KQ_StageData? m_vStageData;

    /// <summary>Chooses a hint for the stage and shows it. Hides this object if there is none.</summary>
    public void ResetITEM(KQ_ResultCtrl vResultCtrl, KQ_StageData vStageData, bool bPause)
    {
        m_vResultCtrl = vResultCtrl;
        m_vStageData = vStageData;

        // During a pause, the player can leave for the shop only from a field.
        var isShopClosed = bPause && StageMode.Get(vStageData) is not FieldMode;
        var vHints = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_BannerGuideData>(KQ_ChartType.BannerGuide)
            .Where(vHint => CheckDATA(vHint, Account.GetServerDateNow(), isShopClosed))
            .ToList();
        Owner.SetActive(vHints.Count > 0);
        if (vHints.Count == 0)
            return;

        m_vGuideData = vHints[KQ_Util.Random(vHints.Count)];
        var bLeadsToShop = m_vGuideData.a_btUseShortCut != 0;
        m_vMoveShopBtn.OrNull()?.SetActive(bLeadsToShop);
        ResetFormatKEY(m_vLabel, m_vGuideData.a_strMessageKey);
        m_vBack.OrNull()?.Height = Math.Max(m_fLeastHeight, m_vLabel.Size.Y + m_fMargins);
    }

    /// <summary>
    /// True if a hint suits this kind of stage. A hint that leads to the shop also needs goods that can be bought now.
    /// </summary>
    /// <param name="vDATA">The hint.</param>
    /// <param name="vTIME">Time of the service.</param>
    /// <param name="isShopClosed">True if the player can't leave for the shop.</param>
    public bool CheckDATA(KQ_BannerGuideData? vDATA, DateTime vTIME, bool isShopClosed)
    {
        if (vDATA == null || vDATA.a_btStageType != (byte?)m_vStageData?.a_eType)
            return false;

        var bLeadsToShop = vDATA.a_btUseShortCut != 0;
        if (!bLeadsToShop)
            return true;

        if (isShopClosed || FindGoods(vDATA) is not { a_vShopData.a_bEnable: true } vGoods)
            return false;

        return vTIME >= vGoods.a_dtEnableBuyTime;
    }

    /// <summary>Asks whether the player wants to leave the stage for the shop.</summary>
    public void OnClickShopBtn(KQ_SceneLoader? vLoader) =>
        CurrentScreen?.AskToConfirm(
            Localization.Get("text_key_ui_move_shop_msg"),
            CreateEventDelegate(this, nameof(MoveShop), [vLoader])
        );

    /// <summary>Leaves the stage, and shows the goods of the hint in the shop.</summary>
    public void MoveShop(KQ_SceneLoader? vLoader)
    {
        if (!m_vResultCtrl.Exists() || !vLoader.Exists())
            return;

        if (m_vGuideData is not { a_btUseShortCut: > 0, a_iIndex: > 0 } vHint)
            return;

        KQ_ShopMGR.a_inst.a_eShopCallTabType = ShopTabOf(vHint);
        KQ_ShopMGR.a_inst.a_iShopPakegeIndex = vHint.a_iIndex;
        m_vResultCtrl.LeaveForShop(vLoader);
    }

    private static KQ_ShopBase? FindGoods(KQ_BannerGuideData vHint)
    {
        var vGoodsOfTab = KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(ShopTabOf(vHint));
        return vGoodsOfTab?.Find(vGoods => vGoods.a_vShopData.a_iID == vHint.a_iIndex);
    }

    /// <summary>
    /// Tab of the shop to which the hint leads. The table counts the tabs from 1, because 0 means no way to the shop.
    /// </summary>
    private static KQ_ShopTabType ShopTabOf(KQ_BannerGuideData vHint) => (KQ_ShopTabType)(vHint.a_btUseShortCut - 1);
}
