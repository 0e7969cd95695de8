namespace Orvane.Game;

/// <summary>
/// Base of the two screens with a hero's costumes: the costume shop and the inventory. It has the list of costumes, the
/// slots of the equipped ones, and the mode for selling.
/// </summary>
public abstract partial class CostumeScreen : KQ_UIBaseEx
{
    /// <summary>List of the hero's costumes.</summary>
    [Needed]
    public ListView m_vCostumeList = null!;

    /// <summary>Slots of the equipped costumes, by <see cref="KQ_CostumePart"/>.</summary>
    public KQ_CostumeCtrl[] m_vCostumeCTRL = [];

    /// <summary>Buttons that are hidden while the player selects costumes to sell them.</summary>
    public SceneObject[] m_vCostumeTabButtons = [];

    /// <summary>The element that a costume gives to the current gear set.</summary>
    public Sprite? m_vChemiApplyMartk;

    /// <summary>Number of costumes that give their stats to the current gear set.</summary>
    public Label? m_vCostumeStatApplyCnt;

    /// <summary>Picture that is shown if the list of costumes is empty.</summary>
    public SceneObject? m_vNoCostumesPicture;

    // Costumes that the player has selected to sell them. The rows of the list cannot store that, because the list uses
    // them for other costumes when it scrolls.
    private readonly List<KQ_CostumeItem> m_vSelectedForSale = [];

    // Costumes that are marked as new.
    private KQ_CostumeItem[] m_vNewCostumes = [];

    public static KQ_AccountCtrl a_vAccountCtrl => Account;

    /// <summary>The costumes in the order of the list.</summary>
    public IReadOnlyList<KQ_CostumeItem> ListedCostumes { get; private set; } = [];

    /// <summary>Slot of the hero whose costumes are shown.</summary>
    public virtual byte HeroSlot => a_vAccountCtrl.a_btSlotIndex;

    /// <summary>Figure of the hero whose costumes are shown.</summary>
    protected abstract KQ_CharacterCtrl? ShownFigure { get; }

    /// <summary>Text key for an empty list.</summary>
    protected abstract string EmptyCostumesKey { get; }

    /// <summary>The hero whose costumes are shown.</summary>
    protected KQ_CharacterDB? ShownHero => ShownFigure.OrNull()?.a_vCharacterDB;

    /// <summary>The bar that is open while the player selects costumes to sell them, or null.</summary>
    private KQ_CostumeSellCtrl? SellBar => FindCostumePopup<KQ_CostumeSellCtrl>();

    /// <summary>The costumes to list. While the player sells costumes, those that are in use are left out.</summary>
    private IEnumerable<KQ_CostumeItem> CostumesToList
    {
        get
        {
            var vCostumes = ShownHero?.a_vCOSTUMEITEMs ?? [];
            return vCostumes.Where(vCostume => SellBar == null || !vCostume.IsInUse);
        }
    }

    /// <summary>
    /// Sends a call about costumes. The input is off until it has ended, because the next call depends on what this one
    /// changes.
    /// </summary>
    public static void SendCostumeCall(IEnumerator vCall) => a_vCurrentUI.OrNull()?.StartWithInputLocked(vCall);

    /// <summary>Tells the player that they have not enough of a resource, and offers to open the shop.</summary>
    /// <param name="strOpener">Name of the method of the current screen that opens the shop.</param>
    public static void OfferShop(string strKEY, string strOpener) =>
        a_vCurrentUI.OrNull()?.AskToConfirm(Localization.Get(strKEY), new Callback(a_vCurrentUI!, strOpener));

    /// <summary>Returns true if the player has enough odin. Otherwise offers to buy some.</summary>
    public static bool HasOdinOrOfferIt(long lPrice)
    {
        var hasEnough = a_vAccountCtrl.GetResources(KQ_ResourceType.odin) >= lPrice;
        if (!hasEnough)
            a_vCurrentUI.OrNull()?.OfferOdin();

        return hasEnough;
    }

    /// <summary>Asks the player to confirm something.</summary>
    public static SceneObject? AskPlayer(string strMSG, Callback? onYes) =>
        a_vCurrentUI.OrNull()?.AskToConfirm(strMSG, onYes);

    /// <summary>Shows a message that closes by itself.</summary>
    public static void ShowCostumeMessage(string strKEY) =>
        a_vAccountCtrl.OnCostumeAPIErrorMSG(Localization.Get(strKEY));

    /// <summary>Shows the equipped costumes. A click on a slot opens the details.</summary>
    public void ResetCostumeSlot()
    {
        for (var iPart = 0; iPart < m_vCostumeCTRL.Length; iPart++)
        {
            var vSlot = m_vCostumeCTRL[iPart];
            var vEquipped = ShownHero?.GetCostumeItem((KQ_CostumePart)iPart);
            vSlot.ResetITEM(ShownFigure, vEquipped, vShopBase: null);
            vSlot.a_vBasicSelectNotify = CreateEventDelegate(this, nameof(CostumeSlotDetailInfo), [vEquipped]);
        }
    }

    /// <summary>Fills the list again, sorts it and scrolls to its start.</summary>
    public void ResetGridOffset(KQ_CostumeSortType eSortType)
    {
        var eGearSet = ShownHero?.a_eGearSetID ?? KQ_GearSetType.none;
        ListedCostumes = [.. CostumesToList.Order(KQ_CostumeShopUI.CreateOrder(eGearSet, eSortType))];
        RememberNewCostumes();
        m_vSelectedForSale.RemoveAll(vCostume => !ListedCostumes.Contains(vCostume));

        var strEmptyKEY = SellBar != null ? "text_key_ui_costume_none_to_sell" : EmptyCostumesKey;
        m_vCostumeList.Empty.OrNull()?.Owner.Get<LocalizedLabel>()?.Key = strEmptyKEY;
        m_vCostumeList.Show<KQ_CostumeCtrl, KQ_CostumeItem>(ListedCostumes, FillCostumeRow);
        m_vCostumeList.Scroll.ResetToStart();
        m_vNoCostumesPicture.OrNull()?.SetActive(ListedCostumes.Count == 0);

        // Above the list, show which costumes are in use.
        CalcUsingInfo();
    }

    /// <summary>The list marks new costumes only once. After that, they count as seen.</summary>
    private void RememberNewCostumes()
    {
        m_vNewCostumes = [.. ListedCostumes.Where(vCostume => vCostume.a_bNew)];
        foreach (var vCostume in m_vNewCostumes)
            vCostume.a_bNew = false;
    }

    /// <summary>
    /// Shows which element a costume gives to the current gear set, and how many costumes give their stats to it.
    /// </summary>
    public void CalcUsingInfo()
    {
        if (ShownHero is not { } vHero)
            return;

        // Only one costume gives its element to a gear set, but several can give their stats.
        var vElementCostume = vHero.a_vCOSTUMEITEMs.FindLast(vCostume =>
            vCostume.GetElementEquipState(vHero.a_eGearSetID)
        );
        var eElement = vElementCostume?.a_eElementType ?? KQ_ElementType.None;
        m_vChemiApplyMartk.OrNull()?.Owner.SetActive(vElementCostume != null);
        m_vChemiApplyMartk.OrNull()?.SpriteName = KQ_ResMGR.GetElementIconName(eElement);

        var vStatCostumes = vHero.a_dicSelectCOSTUMEs.ElementAtOrDefault((int)vHero.a_eGearSetID);
        ResetFormatKEY(
            m_vCostumeStatApplyCnt,
            "text_key_ui_format_val_per_val",
            vStatCostumes?.Count ?? 0,
            KQ_FormulaData.GetCostumeMaxCOUNT()
        );
    }

    public void ElementSelectNotify() => CostumeChemiPartSelect();

    public void StatSelectNotify() => CostumeStatSelect();

    public override void CostumeProtected() => RedrawCostumes();

    public override void CostumeEquip() => RedrawCostumes();

    public override void CostumeChemiPartSelect()
    {
        ShowCharacterSheet(false);
        RedrawCostumes();
    }

    /// <summary>Shows the hero's stats, because they have changed.</summary>
    public override void CostumeStatSelect()
    {
        ShowCharacterSheet(true);
        RedrawCostumes();
    }

    /// <summary>
    /// Lets the player select costumes to sell them. Those with a low grade and level come first then.
    /// </summary>
    public void DoCostumeSellPopup()
    {
        if (SellBar != null)
            return;

        if (OpenCostumePopup<KQ_CostumeSellCtrl>(KQ_CostumeSellCtrl.Template) is not { } vBar)
            return;

        vBar.ResetCTRL(
            vSellDelegate: CreateEventDelegate(this, nameof(CosutmeSell)),
            vCloseDelegate: CreateEventDelegate(this, nameof(CancelSellPopup))
        );
        vBar.UpdateInfo(vCostumes: null);
        m_vSelectedForSale.Clear();
        ShowCostumeButtons(false);
        ResetGridOffset(KQ_CostumeSortType.Ascending);
    }

    /// <summary>Called when the player selects or deselects a costume to sell it.</summary>
    public void CostumeSellSelctNotify(KQ_CostumeItem vCostume)
    {
        var isDeselected = m_vSelectedForSale.Remove(vCostume);
        if (!isDeselected)
            m_vSelectedForSale.Add(vCostume);

        SellBar?.UpdateInfo([.. m_vSelectedForSale]);
    }

    /// <summary>Sells the selected costumes.</summary>
    public void CosutmeSell()
    {
        var vSerials = ListedCostumes.Intersect(m_vSelectedForSale).Select(vCostume => vCostume.a_lGUID);
        SendCostumeCall(
            a_vAccountCtrl.DoAPI_COSTUME_SELL([.. vSerials], CreateEventDelegate(this, nameof(SellCostumeResponse)))
        );
    }

    /// <summary>Called when the selected costumes are sold. The player can go on selling.</summary>
    public override void SellCostumeResponse(List<long>? vCostumeIDs)
    {
        if (vCostumeIDs == null)
            return;

        Sounds.Play("ui_coin");
        ShowSaleMessage();
        ResetGridOffset(KQ_CostumeSortType.Ascending);
        SellBar?.UpdateInfo([.. m_vSelectedForSale]);
        RedrawCostumes();
    }

    /// <summary>Ends selling.</summary>
    public void CancelSellPopup(SceneObject? vOBJ)
    {
        var isClosed = CloseCostumePopup(vOBJ);
        if (!isClosed)
            return;

        ShowCostumeButtons(true);
        ResetGridOffset(KQ_CostumeSortType.Descending);
    }

    /// <summary>
    /// Updates what the screen shows of the hero besides costumes: equipped gear, chemistry, stats and the open sheet.
    /// </summary>
    protected abstract void RedrawHero();

    /// <summary>Opens or closes the sheet with the hero's stats.</summary>
    protected abstract void ShowCharacterSheet(bool bShown);

    /// <summary>Shows the current data of all costumes and of the hero. The list keeps its order and place.</summary>
    protected void RedrawCostumes()
    {
        ShownFigure.OrNull()?.ResetGEARs();
        m_vCostumeList.Refresh();
        FindCostumePopup<KQ_CostumeDetailInfoCtrl>()?.Reset();
        ResetCostumeSlot();
        CalcUsingInfo();
        RedrawHero();
    }

    private void ShowCostumeButtons(bool bShown)
    {
        foreach (var vButton in m_vCostumeTabButtons)
            vButton.SetActive(bShown);
    }

    /// <summary>Shows a costume in a row of the list.</summary>
    private void FillCostumeRow(KQ_CostumeCtrl vRow, KQ_CostumeItem vCostume)
    {
        vRow.ResetITEM(ShownFigure, vCostume, vShopBase: null);
        vRow.m_vNewItem.OrNull()?.SetActive(m_vNewCostumes.Contains(vCostume));
        vRow.IsSell = m_vSelectedForSale.Contains(vCostume);
        vRow.a_SellMode = SellBar != null;
        vRow.a_vBasicSelectNotify = CreateEventDelegate(this, nameof(CostumeSelectNotify), vCostume);
        vRow.a_vSellSelectNotify = CreateEventDelegate(this, nameof(CostumeSellSelctNotify), vCostume);
        vRow.a_vElementNotify ??= CreateEventDelegate(this, nameof(ElementSelectNotify));
        vRow.a_vStatNotify ??= CreateEventDelegate(this, nameof(StatSelectNotify));
    }
}
