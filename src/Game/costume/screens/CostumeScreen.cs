namespace Orvane.Game;

/// <summary>
/// What the costume shop and the inventory share: the list of owned costumes, the worn slots and the sell mode.
/// </summary>
public abstract partial class CostumeScreen : KQ_UIBaseEx
{
    [Needed]
    public ListView m_vCostumeList = null!;

    /// <summary>The worn slots, by <see cref="KQ_CostumePart"/>.</summary>
    public KQ_CostumeCtrl[] m_vCostumeCTRL = [];

    /// <summary>What the sell bar takes the place of.</summary>
    public SceneObject[] m_vCostumeTabButtons = [];

    /// <summary>The element that a costume gives the current set.</summary>
    public Sprite? m_vChemiApplyMartk;

    public Label? m_vCostumeStatApplyCnt;

    /// <summary>The picture of the empty list.</summary>
    public SceneObject? m_vNoCostumes;

    // Rows are reused, so the ticks and the new marks of this showing are kept here.
    private readonly List<KQ_CostumeItem> m_vTicked = [];
    private KQ_CostumeItem[] m_vUnseen = [];

    public static KQ_AccountCtrl a_vAccountCtrl => Account;

    /// <summary>In the order of the list.</summary>
    public IReadOnlyList<KQ_CostumeItem> ListedCostumes { get; private set; } = [];

    /// <summary>The slot of the character whose costumes are shown.</summary>
    public virtual byte WearerSlot => a_vAccountCtrl.a_btSlotIndex;

    protected abstract KQ_CharacterCtrl? Wearer { get; }

    protected abstract string EmptyCostumesKey { get; }

    protected KQ_CharacterDB? WearerDB => Wearer.OrNull()?.a_vCharacterDB;

    private KQ_CostumeSellCtrl? SellBar => PopupOf<KQ_CostumeSellCtrl>();

    private IEnumerable<KQ_CostumeItem> Offered =>
        (WearerDB?.a_vCOSTUMEITEMs ?? []).Where(vOne => SellBar == null || !vOne.IsInUse);

    /// <summary>
    /// Runs a costume call with input off, so that no second one is built on what the first is about to change.
    /// </summary>
    public static void Send(IEnumerator vCall) => a_vCurrentUI.OrNull()?.StartWithInputLocked(vCall);

    /// <summary>Tells of a shortage; OK runs that opener of the current screen.</summary>
    public static void OfferShop(string strKEY, string strOpener) =>
        a_vCurrentUI.OrNull()?.AskToConfirm(Localization.Get(strKEY), new(a_vCurrentUI!, strOpener));

    /// <summary>False, with the offer to buy more, when the account's odin falls short.</summary>
    public static bool HasOdin(long lPrice)
    {
        bool bEnough = a_vAccountCtrl.GetResources(KQ_ResourceType.odin) >= lPrice;
        if (!bEnough)
            a_vCurrentUI.OrNull()?.OfferOdin();

        return bEnough;
    }

    public static void Confirm(string strMSG, Callback? onOK) => a_vCurrentUI.OrNull()?.AskToConfirm(strMSG, onOK);

    public static void Notify(string strKEY) => a_vAccountCtrl.OnCostumeAPIErrorMSG(Localization.Get(strKEY));

    public void ResetCostumeSlot()
    {
        foreach (var (iPart, vSlot) in m_vCostumeCTRL.Index())
        {
            var vWorn = WearerDB?.GetCostumeItem((KQ_CostumePart)iPart);
            vSlot.ResetITEM(Wearer, vWorn, null);
            vSlot.a_vBasicSelectNotify = CreateEventDelegate(this, nameof(CostumeSlotDetailInfo), [vWorn]);
        }
    }

    /// <summary>
    /// Sorts and shows the owned costumes from the top; in the sell mode only those that may be sold.
    /// </summary>
    public void ResetGridOffset(KQ_CostumeSortType eSortType)
    {
        KQ_CostumeShopUI.m_eCostumeCompareSortType = eSortType;
        KQ_CostumeShopUI.m_eCostumeCompareGearset = WearerDB?.a_eGearSetID ?? KQ_GearSetType.none;
        ListedCostumes = [.. Offered.Order(Comparer<KQ_CostumeItem>.Create(KQ_CostumeShopUI.CompareCostumeITEM))];
        m_vUnseen = [.. ListedCostumes.Where(vOne => vOne.a_bNew)];
        Array.ForEach(m_vUnseen, vOne => vOne.a_bNew = false);
        m_vTicked.RemoveAll(vOne => !ListedCostumes.Contains(vOne));
        string strEmpty = SellBar != null ? "text_key_ui_costume_none_to_sell" : EmptyCostumesKey;
        m_vCostumeList.Empty.OrNull()?.Owner.Get<LocalizedLabel>()?.Key = strEmpty;
        m_vCostumeList.Show<KQ_CostumeCtrl, KQ_CostumeItem>(ListedCostumes, FillCostumeRow);
        m_vCostumeList.Scroll.ResetToStart();
        m_vNoCostumes.OrNull()?.SetActive(ListedCostumes.Count == 0);
        CalcUsingInfo();
    }

    public void CalcUsingInfo()
    {
        if (WearerDB is not { } vDB)
            return;

        var vGiver = vDB.a_vCOSTUMEITEMs.FindLast(vOne => vOne.GetElementEquipState(vDB.a_eGearSetID));
        m_vChemiApplyMartk.OrNull()?.Owner.SetActive(vGiver != null);
        m_vChemiApplyMartk
            .OrNull()
            ?.SpriteName = KQ_ResMGR.GetElementIconName(vGiver?.a_eElementType ?? KQ_ElementType.None);
        ResetFormatKEY(
            m_vCostumeStatApplyCnt,
            "text_key_ui_format_val_per_val",
            vDB.a_dicSelectCOSTUMEs.ElementAtOrDefault((int)vDB.a_eGearSetID)?.Count ?? 0,
            KQ_FormulaData.GetCostumeMaxCOUNT()
        );
    }

    public void ElementSelectNotify() => CostumeChemiPartSelect();

    public void StatSelectNotify() => CostumeStatSelect();

    public override void CostumeProtected() => RedrawCostumes();

    public override void CostumeEquip() => RedrawCostumes();

    public override void CostumeChemiPartSelect()
    {
        ShowWearerSheet(false);
        RedrawCostumes();
    }

    public override void CostumeStatSelect()
    {
        ShowWearerSheet(true);
        RedrawCostumes();
    }

    public void DoCostumeSellPopup()
    {
        if (SellBar != null || Push<KQ_CostumeSellCtrl>(KQ_CostumeSellCtrl.Template) is not { } vBar)
            return;

        vBar.ResetCTRL(
            CreateEventDelegate(this, nameof(CosutmeSell)),
            CreateEventDelegate(this, nameof(CancelSellPopup))
        );
        vBar.UpdateInfo(null);
        m_vTicked.Clear();
        ShowCostumeButtons(false);
        ResetGridOffset(KQ_CostumeSortType.Ascending);
    }

    public void CostumeSellSelctNotify(KQ_CostumeItem vCostume)
    {
        if (!m_vTicked.Remove(vCostume))
            m_vTicked.Add(vCostume);

        SellBar?.UpdateInfo([.. m_vTicked]);
    }

    public void CosutmeSell() =>
        Send(
            a_vAccountCtrl.DoAPI_COSTUME_SELL(
                [.. ListedCostumes.Intersect(m_vTicked).Select(vOne => vOne.a_lGUID)],
                CreateEventDelegate(this, nameof(SellCostumeResponse))
            )
        );

    public override void SellCostumeResponse(List<long>? vCostumeIDs)
    {
        if (vCostumeIDs == null)
            return;

        Sounds.Play("ui_coin");
        Notify("text_key_sell_item_complete");
        ResetGridOffset(KQ_CostumeSortType.Ascending);
        SellBar?.UpdateInfo([.. m_vTicked]);
        RedrawCostumes();
    }

    public void CancelSellPopup(SceneObject? vOBJ)
    {
        if (!Pop(vOBJ))
            return;

        ShowCostumeButtons(true);
        ResetGridOffset(KQ_CostumeSortType.Descending);
    }

    protected override void OnReloaded()
    {
        base.OnReloaded();
        FollowPopups();
        if (!ListedCostumes.ToHashSet().SetEquals(Offered))
            ResetGridOffset(KQ_CostumeShopUI.m_eCostumeCompareSortType);

        SellBar?.UpdateInfo([.. m_vTicked]);
        RedrawCostumes();
    }

    /// <summary>
    /// Redraws what the screen itself shows of the character: gear slots, chemistry, stats and an open sheet.
    /// </summary>
    protected abstract void RedrawWearer();

    protected abstract void ShowWearerSheet(bool bShown);

    /// <summary>Draws everything from the records again, and keeps the list's order and place.</summary>
    protected void RedrawCostumes()
    {
        Wearer.OrNull()?.ResetGEARs();
        m_vCostumeList.Refresh();
        PopupOf<KQ_CostumeDetailInfoCtrl>()?.Reset();
        ResetCostumeSlot();
        CalcUsingInfo();
        RedrawWearer();
    }

    private void ShowCostumeButtons(bool bShown) => Array.ForEach(m_vCostumeTabButtons, vOBJ => vOBJ.SetActive(bShown));

    private void FillCostumeRow(KQ_CostumeCtrl vRow, KQ_CostumeItem vCostume)
    {
        vRow.ResetITEM(Wearer, vCostume, null);
        vRow.m_vNewItem.OrNull()?.SetActive(m_vUnseen.Contains(vCostume));
        vRow.IsSell = m_vTicked.Contains(vCostume);
        vRow.a_SellMode = SellBar != null;
        vRow.a_vBasicSelectNotify = CreateEventDelegate(this, nameof(CostumeSelectNotify), vCostume);
        vRow.a_vSellSelectNotify = CreateEventDelegate(this, nameof(CostumeSellSelctNotify), vCostume);
        vRow.a_vElementNotify ??= CreateEventDelegate(this, nameof(ElementSelectNotify));
        vRow.a_vStatNotify ??= CreateEventDelegate(this, nameof(StatSelectNotify));
    }
}
