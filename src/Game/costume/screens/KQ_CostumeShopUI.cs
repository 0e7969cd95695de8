namespace Orvane.Game;

/// <summary>The tailor's: any class tries costumes on, and each of the account's characters manages its own.</summary>
public partial class KQ_CostumeShopUI : CostumeScreen
{
    private const int MenuPose = 110;
    private const float Percent = 100;

    /// <summary>Where the figure stands, by class.</summary>
    public SceneObject?[]? m_vCharSLOTs;

    /// <summary>By <see cref="KQ_TabType"/>, like their marks.</summary>
    public SceneObject?[]? m_vTABs,
        m_vNEWs;

    /// <summary>What only the one tab shows.</summary>
    public SceneObject[] m_vShopParts = [],
        m_vHoldingParts = [];

    /// <summary>By character slot.</summary>
    public Button[] m_vCharacterBTNs = [];

    public Toggle[] m_vEquipSlotSelectBTN = [];

    /// <summary>By <see cref="KQ_EquipPart"/>.</summary>
    public KQ_ItemCtrl[] m_vEquipItem = [];

    /// <summary>By element, like their rates. Their grid packs those that are shown.</summary>
    public SceneObject[] m_vChemiIcon = [];

    public Label[] m_vChemiValue = [];
    public Label? m_vAttack,
        m_vDefense,
        m_vHP;
    public SceneObject? m_vNoChemi;

    [Needed]
    public KQ_ChemistrySetEffectCtrl m_vChemiLineSet = null!;

    [Needed]
    public SceneObject m_vSheet = null!;

    [Needed]
    public KQ_CharacterInfoCtrl m_vCharDetailINFO = null!;

    private KQ_CharacterCtrl? m_vMainChar;
    private KQ_TabType m_eTabType = KQ_TabType.shop;
    private byte m_btSelectCharIndex;

    public enum KQ_TabType
    {
        package,
        shop,
        holding,
        count,
    }

    public static KQ_GearSetType m_eCostumeCompareGearset
    {
        get => Client.State<Comparison>().Set;
        set => Client.State<Comparison>().Set = value;
    }

    public static KQ_CostumeSortType m_eCostumeCompareSortType
    {
        get => Client.State<Comparison>().Direction;
        set => Client.State<Comparison>().Direction = value;
    }

    public override byte WearerSlot => m_btSelectCharIndex;

    protected override KQ_CharacterCtrl? Wearer => m_vMainChar;

    protected override string EmptyCostumesKey => "text_key_ui_costume_none";

    private bool IsHolding => m_eTabType == KQ_TabType.holding;

    public static int CompareCostumeITEM(KQ_CostumeItem? vOne, KQ_CostumeItem? vTwo)
    {
        var (eSet, iSign) = (
            m_eCostumeCompareGearset,
            m_eCostumeCompareSortType == KQ_CostumeSortType.Ascending ? 1 : -1
        );
        return vOne == null || vTwo == null || eSet >= KQ_GearSetType.count ? 0 : KeyOf(vOne).CompareTo(KeyOf(vTwo));

        (bool, bool, bool, bool, int, int, int, int) KeyOf(KQ_CostumeItem vItem) =>
            (
                !vItem.a_bNew,
                !vItem.a_bGearSet[(int)eSet],
                !vItem.GetSelect(eSet),
                !vItem.GetElementEquipState(eSet),
                iSign * (int)vItem.a_eGrade,
                iSign * vItem.a_iUpgrade,
                (int)vItem.a_eElementType,
                (int)(vItem.a_vCostumeItemData?.a_eCostumePartID ?? 0)
            );
    }

    public virtual SceneObject? GetTab(KQ_TabType eType) => m_vTABs.At((int)eType).OrNull();

    public virtual SceneObject? GetTabNew(KQ_TabType eType) => m_vNEWs.At((int)eType).OrNull();

    public void OnTabSelect(SceneObject? vTab)
    {
        var eOther = IsHolding ? KQ_TabType.shop : KQ_TabType.holding;
        if (vTab == null || vTab != GetTab(eOther))
            return;

        GetTabNew(m_eTabType)?.SetActive(false);
        m_eTabType = eOther;
        OnDetailInfoClose();
        InitView();
    }

    public void DoChangeCharacter(KQ_IndexCtrl? vIndex)
    {
        if (vIndex == null || (byte)vIndex.a_iIndex == m_btSelectCharIndex)
            return;

        m_btSelectCharIndex = (byte)vIndex.a_iIndex;
        InitView();
    }

    public void DoEquipSlotSetChange(KQ_IndexCtrl? vIndex)
    {
        if (vIndex != null && (KQ_GearSetType)vIndex.a_iIndex != WearerDB?.a_eGearSetID)
            Send(ChangeGearSet((byte)vIndex.a_iIndex));
    }

    public void OnGearSetChangeResponse()
    {
        Sounds.Play("ui_equip");
        RedrawCostumes();
    }

    public void OnShowCharacterDetailInfo() => CostumeStatSelect();

    public void OnDetailInfoClose() => ShowWearerSheet(false);

    /// <summary>Other menus come back to this screen, so going back from it would load it again.</summary>
    public override void OnTouchBackButton()
    {
        if (Input.Back && m_vUICamera.OrNull() is not { Enabled: false })
            m_vBackLoader.OrNull()?.LoadScene();
    }

    public override void AddShownValues(ref StateHash hash)
    {
        base.AddShownValues(ref hash);
        hash.AddGear(WearerDB);
    }

    /// <summary>Gear is also put on where new pieces are offered, over this screen.</summary>
    public override void Redraw()
    {
        base.Redraw();
        RedrawCostumes();
    }

    protected override void ShowWearerSheet(bool bShown) => m_vSheet.SetActive(bShown);

    protected override void RedrawWearer()
    {
        if (!IsHolding || WearerDB is not { } vDB)
            return;

        vDB.UpdateSTATs();
        InitEquipSlot(vDB);
        UpdateChemiIcon(vDB);
        m_vChemiLineSet.Show(vDB);
        ResetToggle();
        ResetWealth(m_vAttack, vDB.GetSTAT(KQ_StatType.AP));
        ResetWealth(m_vDefense, vDB.GetSTAT(KQ_StatType.DP));
        ResetWealth(m_vHP, vDB.GetSTAT(KQ_StatType.HP));
        if (m_vSheet.Active)
        {
            m_vCharDetailINFO.m_vName.Text = a_vAccountCtrl.a_strNickName ?? "";
            m_vCharDetailINFO.ResetCharacterInfo(vDB);
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        (m_bUseBack, m_iSpawnAnimID) = (true, MenuPose);
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        m_btSelectCharIndex = a_vAccountCtrl.a_btSlotIndex;

        // He may be striking on from the town, and here the first button sells a costume.
        MisclickGuard.NotePayment();
        InitView();
    }

    protected override void OnReloaded()
    {
        if (IsHolding)
            base.OnReloaded();
        ResetCharacterSelectButtons();
    }

    private static KQ_CharacterDB? CreatedIn(int iSlot) =>
        a_vAccountCtrl.GetCharDB((byte)iSlot) is { a_lSerialNO: not 0 } vDB ? vDB : null;

    private void InitView()
    {
        CloseCostumePopups();
        Array.ForEach(m_vShopParts, vOBJ => vOBJ.SetActive(!IsHolding));
        Array.ForEach(m_vHoldingParts, vOBJ => vOBJ.SetActive(IsHolding));
        for (var eTab = KQ_TabType.shop; eTab < KQ_TabType.count; eTab++)
            GetTab(eTab)?.Get<Button>()?.Chosen = eTab == m_eTabType;

        InitChar(InitCharDB());
        ResetCharacterSelectButtons();
        RedrawCostumes();
        if (IsHolding)
            ResetGridOffset(KQ_CostumeSortType.Descending);
        else
            ShowOffers();
    }

    /// <summary>
    /// The account's own record for managing; for trying on, a new one that only wears the same gear.
    /// </summary>
    private KQ_CharacterDB? InitCharDB()
    {
        if (IsHolding && CreatedIn(m_btSelectCharIndex) == null)
        {
            m_btSelectCharIndex = (byte)
                Enumerable.Range(0, m_vCharacterBTNs.Length).FirstOrDefault(iSlot => CreatedIn(iSlot) != null);
        }

        var vOwn = CreatedIn(m_btSelectCharIndex);
        if (
            IsHolding
            || KQ_GlobalChartMGR.a_inst.GetData<KQ_ClassData>(KQ_ChartType.Class, m_btSelectCharIndex + 1)
                is not { } vClass
        )
        {
            return vOwn;
        }

        var vPreview = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(vClass);
        vOwn?.a_vGEARs.CopyTo(vPreview.a_vGEARs, 0);
        vPreview.a_eGearSetID = vOwn?.a_eGearSetID ?? KQ_GearSetType.set_0;
        return vPreview;
    }

    private void InitChar(KQ_CharacterDB? vDB)
    {
        m_vMainChar.OrNull()?.Owner.Destroy();
        m_vMainChar = CreateUnit(vDB, null, KQ_UnitType.Char, default, default, default, true, 0) as KQ_CharacterCtrl;
        FigureRotator.PlaceFigure(m_vMainChar, m_vCharSLOTs.At(m_btSelectCharIndex));
    }

    private void ResetCharacterSelectButtons()
    {
        foreach (var (iSlot, vButton) in m_vCharacterBTNs.Index())
            (vButton.Usable, vButton.Chosen) = (!IsHolding || CreatedIn(iSlot) != null, iSlot == m_btSelectCharIndex);
    }

    private void InitEquipSlot(KQ_CharacterDB vDB)
    {
        foreach (var (iPart, vSlot) in m_vEquipItem.Index())
        {
            vSlot.ResetToEmpty();
            if (vDB.GetGearItem((KQ_EquipPart)iPart) is { } vGear)
                vSlot.ShowEquipped(vGear, vDB);
        }
    }

    private void UpdateChemiIcon(KQ_CharacterDB vDB)
    {
        foreach (var (i, iLines) in vDB.a_vChemiLines.Index())
        {
            var vRow = iLines == 0 ? null : KQ_ItemChemiData.GetData(iLines);
            m_vChemiIcon.At(i)?.SetActive(vRow != null);
            ResetFormatKEY(
                m_vChemiValue.At(i),
                "text_key_ui_format_val_rate",
                MathF.Round((vRow?.a_fChemiRate ?? 0) * Percent, 1)
            );
        }

        m_vNoChemi.OrNull()?.SetActive(!m_vChemiIcon.Any(vIcon => vIcon.Active));
    }

    private void ResetToggle() => m_vEquipSlotSelectBTN.At((int)(WearerDB?.a_eGearSetID ?? 0))?.Value = true;

    private IEnumerator ChangeGearSet(byte btSet)
    {
        var onChanged = CreateEventDelegate(this, nameof(OnGearSetChangeResponse));
        yield return a_vAccountCtrl.DoAPI_GEARSET_CHANGE(btSet, m_btSelectCharIndex, onChanged);
        ResetToggle();
    }

    private sealed class Comparison
    {
        public KQ_GearSetType Set = KQ_GearSetType.none;
        public KQ_CostumeSortType Direction;
    }
}
