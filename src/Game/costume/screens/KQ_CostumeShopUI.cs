namespace Orvane.Game;

/// <summary>
/// The costume shop. On one tab, the player tries on and buys costumes for any class. On the other, they manage the
/// costumes of their heroes.
/// </summary>
public partial class KQ_CostumeShopUI : CostumeScreen
{
    /// <summary>Id of the animation that the hero's figure plays.</summary>
    private const int MenuPose = 110;

    /// <summary>Factor between a part of 1 and a percentage.</summary>
    private const float PercentFactor = 100;

    /// <summary>Places of the hero's figure. The index is the id of the hero's class minus 1.</summary>
    public SceneObject?[]? m_vCharSLOTs;

    /// <summary>Buttons of the tabs, by <see cref="KQ_TabType"/>.</summary>
    public SceneObject?[]? m_vTABs;

    /// <summary>Marks on tabs with new costumes, by <see cref="KQ_TabType"/>.</summary>
    public SceneObject?[]? m_vNEWs;

    /// <summary>Objects that are only shown on the tab with the shop.</summary>
    public SceneObject[] m_vShopParts = [];

    /// <summary>Objects that are only shown on the tab with the heroes' costumes.</summary>
    public SceneObject[] m_vHoldingParts = [];

    /// <summary>Buttons that select a hero, by slot of the account.</summary>
    public Button[] m_vCharacterBTNs = [];

    /// <summary>Buttons that select a gear set, by <see cref="KQ_GearSetType"/>.</summary>
    public Toggle[] m_vEquipSlotSelectBTN = [];

    /// <summary>Slots of the equipped gear, by <see cref="KQ_EquipPart"/>.</summary>
    public KQ_ItemCtrl[] m_vEquipItem = [];

    /// <summary>Pictures of elements with chemistry, by <see cref="KQ_ElementType"/>.</summary>
    public SceneObject[] m_vChemiIcon = [];

    /// <summary>Chemistry in percent, by <see cref="KQ_ElementType"/>.</summary>
    public Label[] m_vChemiValue = [];

    public Label? m_vAttack;

    public Label? m_vDefense;

    public Label? m_vHP;

    /// <summary>Shown if the equipped gear has no chemistry.</summary>
    public SceneObject? m_vNoChemi;

    /// <summary>Diagram of the chemistry.</summary>
    [Needed]
    public KQ_ChemistrySetEffectCtrl m_vChemiLineSet = null!;

    /// <summary>Parent of the sheet with the hero's stats.</summary>
    [Needed]
    public SceneObject m_vSheet = null!;

    [Needed]
    public KQ_CharacterInfoCtrl m_vCharDetailINFO = null!;

    private KQ_CharacterCtrl? m_vMainChar;
    private KQ_TabType m_eTabType = KQ_TabType.shop;

    // Slot of the hero whose costumes are shown.
    private byte m_btSelectCharIndex;

    public enum KQ_TabType
    {
        package,

        /// <summary>Costumes that the player can buy.</summary>
        shop,

        /// <summary>Costumes of the player's heroes.</summary>
        holding,
        count,
    }

    /// <summary>The gear set whose costumes <see cref="CompareCostumeITEM"/> puts first.</summary>
    public static KQ_GearSetType m_eCostumeCompareGearset
    {
        get => Client.State<Comparison>().Set;
        set => Client.State<Comparison>().Set = value;
    }

    /// <summary>The order of grades and levels in <see cref="CompareCostumeITEM"/>.</summary>
    public static KQ_CostumeSortType m_eCostumeCompareSortType
    {
        get => Client.State<Comparison>().Direction;
        set => Client.State<Comparison>().Direction = value;
    }

    public override byte HeroSlot => m_btSelectCharIndex;

    protected override KQ_CharacterCtrl? ShownFigure => m_vMainChar;

    protected override string EmptyCostumesKey => "text_key_ui_costume_none";

    /// <summary>True on the tab with the heroes' costumes.</summary>
    private bool IsOwnedTab => m_eTabType == KQ_TabType.holding;

    /// <summary>Returns the order of costumes in a list. It is valid until the next call.</summary>
    /// <param name="eGearSet">Costumes that this gear set uses come first.</param>
    /// <param name="eSortType">The order of grades and levels.</param>
    public static IComparer<KQ_CostumeItem> CreateOrder(KQ_GearSetType eGearSet, KQ_CostumeSortType eSortType)
    {
        m_eCostumeCompareGearset = eGearSet;
        m_eCostumeCompareSortType = eSortType;
        return Comparer<KQ_CostumeItem>.Create(CompareCostumeITEM);
    }

    /// <summary>
    /// Compares two costumes for the order of a list: new ones first, then those in use, then by grade, level, element
    /// and part. Callers must set <see cref="m_eCostumeCompareGearset"/> and <see cref="m_eCostumeCompareSortType"/>
    /// before.
    /// </summary>
    public static int CompareCostumeITEM(KQ_CostumeItem? vOne, KQ_CostumeItem? vTwo)
    {
        if (vOne == null || vTwo == null || m_eCostumeCompareGearset >= KQ_GearSetType.count)
            return 0;

        return GetSortKey(vOne).CompareTo(GetSortKey(vTwo));
    }

    /// <summary>
    /// Returns the values by which costumes are sorted: first by the first one, and if that is equal, by the next one.
    /// Smaller values come first, and false before true.
    /// </summary>
    private static (bool, bool, bool, bool, int, int, int, int) GetSortKey(KQ_CostumeItem vItem)
    {
        var eSet = m_eCostumeCompareGearset;
        var isEquipped = vItem.a_bGearSet[(int)eSet];
        var bGivesStats = vItem.GetSelect(eSet);
        var bGivesElement = vItem.GetElementEquipState(eSet);
        var iDirection = m_eCostumeCompareSortType == KQ_CostumeSortType.Ascending ? 1 : -1;
        return (
            // New costumes are at the top, and then those in use.
            !vItem.a_bNew,
            !isEquipped,
            !bGivesStats,
            !bGivesElement,
            // The player can reverse the order of grades and levels.
            iDirection * (int)vItem.a_eGrade,
            iDirection * vItem.a_iUpgrade,
            (int)vItem.a_eElementType,
            (int)(vItem.a_vCostumeItemData?.a_eCostumePartID ?? 0)
        );
    }

    public virtual SceneObject? GetTab(KQ_TabType eType) => m_vTABs.At((int)eType).OrNull();

    public virtual SceneObject? GetTabNew(KQ_TabType eType) => m_vNEWs.At((int)eType).OrNull();

    /// <summary>Called by the buttons of the tabs.</summary>
    public void OnTabSelect(SceneObject? vTab)
    {
        var eOtherTab = IsOwnedTab ? KQ_TabType.shop : KQ_TabType.holding;
        if (vTab == null || vTab != GetTab(eOtherTab))
            return;

        GetTabNew(m_eTabType)?.SetActive(false);
        m_eTabType = eOtherTab;
        OnDetailInfoClose();
        InitView();
    }

    /// <summary>Called by the buttons that select a hero.</summary>
    /// <param name="vIndex">Its index is the slot of the hero.</param>
    public void DoChangeCharacter(KQ_IndexCtrl? vIndex)
    {
        if (vIndex == null || (byte)vIndex.a_iIndex == m_btSelectCharIndex)
            return;

        m_btSelectCharIndex = (byte)vIndex.a_iIndex;
        InitView();
    }

    /// <summary>Called by the buttons that select a gear set.</summary>
    public void DoEquipSlotSetChange(KQ_IndexCtrl? vIndex)
    {
        if (vIndex != null && (KQ_GearSetType)vIndex.a_iIndex != ShownHero?.a_eGearSetID)
            SendCostumeCall(ChangeGearSet((byte)vIndex.a_iIndex));
    }

    /// <summary>Called when the service has changed the gear set.</summary>
    public void OnGearSetChangeResponse()
    {
        Sounds.Play("ui_equip");
        RedrawCostumes();
    }

    public void OnShowCharacterDetailInfo() => CostumeStatSelect();

    public void OnDetailInfoClose() => ShowCharacterSheet(false);

    /// <summary>Handles the back key, which leads to the town.</summary>
    public override void OnTouchBackButton()
    {
        // The screen before this one may be a menu that was opened from here. Going back to it would lead in circles.
        var isInputOff = m_vUICamera.OrNull() is { Enabled: false };
        if (Input.Back && !isInputOff)
            m_vBackLoader.OrNull()?.LoadScene();
    }

    public override void AddShownValues(ref StateHash hash)
    {
        base.AddShownValues(ref hash);
        hash.AddGear(ShownHero);
    }

    /// <summary>Shows new gear that the player has equipped in a popup on this screen.</summary>
    public override void Redraw()
    {
        base.Redraw();
        RedrawCostumes();
    }

    protected override void ShowCharacterSheet(bool bShown) => m_vSheet.SetActive(bShown);

    /// <summary>
    /// Updates gear and stats of the hero, and the bonus for gear of the same element. The tab with the shop does not
    /// show them.
    /// </summary>
    protected override void RedrawHero()
    {
        if (!IsOwnedTab || ShownHero is not { } vHero)
            return;

        vHero.UpdateSTATs();
        InitEquipSlot(vHero);
        UpdateChemiIcon(vHero);
        m_vChemiLineSet.Show(vHero);

        // Marks the current gear set.
        ResetToggle();
        ResetWealth(m_vAttack, vHero.GetSTAT(KQ_StatType.AP));
        ResetWealth(m_vDefense, vHero.GetSTAT(KQ_StatType.DP));
        ResetWealth(m_vHP, vHero.GetSTAT(KQ_StatType.HP));

        // The player can open a sheet with all stats.
        if (m_vSheet.Active)
        {
            m_vCharDetailINFO.m_vName.Text = a_vAccountCtrl.a_strNickName ?? "";
            m_vCharDetailINFO.ResetCharacterInfo(vHero);
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        m_bUseBack = true;
        m_iSpawnAnimID = MenuPose;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        m_btSelectCharIndex = a_vAccountCtrl.a_btSlotIndex;

        InitView();
    }

    /// <summary>Returns the hero in a slot of the account, or null if the player has not created one there.</summary>
    private static KQ_CharacterDB? FindCreatedHero(int iSlot)
    {
        var vHero = a_vAccountCtrl.GetCharDB((byte)iSlot);
        return vHero is { a_lSerialNO: not 0 } ? vHero : null;
    }

    /// <summary>Shows the selected tab for the selected hero.</summary>
    private void InitView()
    {
        CloseCostumePopups();
        ShowPartsOfTab();
        if (IsOwnedTab)
            SelectCreatedHero();

        var vShownHero = InitCharDB();
        InitChar(vShownHero);
        ResetCharacterSelectButtons();
        RedrawCostumes();

        // List the hero's costumes, beginning with the highest grade, or the costumes for sale.
        if (IsOwnedTab)
            ResetGridOffset(KQ_CostumeSortType.Descending);
        else
            ShowGoods();
    }

    private void ShowPartsOfTab()
    {
        foreach (var vObject in m_vShopParts)
            vObject.SetActive(!IsOwnedTab);

        foreach (var vObject in m_vHoldingParts)
            vObject.SetActive(IsOwnedTab);

        for (var eTab = KQ_TabType.shop; eTab < KQ_TabType.count; eTab++)
            GetTab(eTab)?.Get<Button>()?.Chosen = eTab == m_eTabType;
    }

    /// <summary>
    /// Returns the hero to show. To try on costumes, this is a copy with the same gear, or a new hero of the class if
    /// the player has none. So trying on does not change the player's hero.
    /// </summary>
    private KQ_CharacterDB? InitCharDB()
    {
        var vHero = FindCreatedHero(m_btSelectCharIndex);

        // The account has one slot for each class.
        var eClass = (KQ_ClassType)(m_btSelectCharIndex + 1);
        if (IsOwnedTab || KQ_ClassData.GetClassData(eClass) is not { } vClass)
            return vHero;

        var vCopy = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(vClass);
        if (vHero != null)
        {
            vHero.a_vGEARs.CopyTo(vCopy.a_vGEARs, 0);
            vCopy.a_eGearSetID = vHero.a_eGearSetID;
        }

        return vCopy;
    }

    /// <summary>
    /// Selects the first hero of the account if the selected one has not been created. Only existing heroes can have
    /// costumes.
    /// </summary>
    private void SelectCreatedHero()
    {
        if (FindCreatedHero(m_btSelectCharIndex) != null)
            return;

        var vSlots = Enumerable.Range(0, m_vCharacterBTNs.Length);
        m_btSelectCharIndex = (byte)vSlots.FirstOrDefault(iSlot => FindCreatedHero(iSlot) != null);
    }

    /// <summary>Replaces the hero's figure.</summary>
    private void InitChar(KQ_CharacterDB? vHero)
    {
        m_vMainChar.OrNull()?.Owner.Destroy();
        m_vMainChar = CreateMenuFigure(vHero);
        FigureRotator.PlaceFigure(m_vMainChar, m_vCharSLOTs.At(m_btSelectCharIndex));
    }

    /// <summary>
    /// Marks the selected hero. On the tab with the heroes' costumes, only heroes that exist can be selected.
    /// </summary>
    private void ResetCharacterSelectButtons()
    {
        for (var iSlot = 0; iSlot < m_vCharacterBTNs.Length; iSlot++)
        {
            m_vCharacterBTNs[iSlot].Usable = !IsOwnedTab || FindCreatedHero(iSlot) != null;
            m_vCharacterBTNs[iSlot].Chosen = iSlot == m_btSelectCharIndex;
        }
    }

    /// <summary>Shows the equipped gear.</summary>
    private void InitEquipSlot(KQ_CharacterDB vHero)
    {
        for (var iPart = 0; iPart < m_vEquipItem.Length; iPart++)
        {
            m_vEquipItem[iPart].ResetToEmpty();
            if (vHero.GetGearItem((KQ_EquipPart)iPart) is { } vGear)
                m_vEquipItem[iPart].ShowEquipped(vGear, vHero);
        }
    }

    /// <summary>
    /// Shows the chemistry of each element in percent. This is a bonus for gear of the same element: two matching parts
    /// form a line, and more lines give more. Elements without a line are hidden.
    /// </summary>
    private void UpdateChemiIcon(KQ_CharacterDB vHero)
    {
        foreach (var (iElement, iLineCount) in vHero.a_vChemiLines.Index())
        {
            // The id of a row in this table is the number of lines.
            var vBonus = iLineCount == 0 ? null : KQ_ItemChemiData.GetData(iLineCount);
            m_vChemiIcon.At(iElement)?.SetActive(vBonus != null);
            if (vBonus == null)
                continue;

            var fPercent = MathF.Round(vBonus.a_fChemiRate * PercentFactor, 1);
            ResetFormatKEY(m_vChemiValue.At(iElement), "text_key_ui_format_val_rate", fPercent);
        }

        m_vNoChemi.OrNull()?.SetActive(!m_vChemiIcon.Any(vIcon => vIcon.Active));
    }

    /// <summary>Marks the current gear set.</summary>
    private void ResetToggle() => m_vEquipSlotSelectBTN.At((int)(ShownHero?.a_eGearSetID ?? 0))?.Value = true;

    private IEnumerator ChangeGearSet(byte btSet)
    {
        var onChanged = CreateEventDelegate(this, nameof(OnGearSetChangeResponse));
        yield return a_vAccountCtrl.DoAPI_GEARSET_CHANGE(btSet, m_btSelectCharIndex, onChanged);

        // After a failure, the old gear set must be marked again.
        ResetToggle();
    }

    /// <summary>Settings for sorting costumes.</summary>
    private sealed class Comparison
    {
        public KQ_GearSetType Set = KQ_GearSetType.none;
        public KQ_CostumeSortType Direction;
    }
}
