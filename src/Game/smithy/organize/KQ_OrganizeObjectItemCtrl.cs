namespace Orvane.Game;

/// <summary>
/// Row of <see cref="KQ_OrganizeMaterialsCtrl"/> for one grade. If the player has ticked it, it plans which items of
/// level 1 are used as materials for which other items.
/// </summary>
public class KQ_OrganizeObjectItemCtrl : KQ_SimpleComp
{
    /// <summary>Labels by <see cref="E_LABELs"/>.</summary>
    [Needed]
    public Label[] m_vLABELs = [];

    /// <summary>The checkbox.</summary>
    [Needed]
    public Button m_vSelectMark = null!;

    [Needed]
    public SceneObject m_vArrow = null!;

    // All items of this grade and tab that can be used, with the highest level first. These are copies, because the
    // plan changes their levels.
    private readonly List<KQ_GearItem> m_vHoldingByTabGroup = [];

    // Items of level 1 that the plan has not used yet. These are the same copies.
    private readonly Queue<KQ_GearItem> m_vMaterialObject = [];

    private KQ_ItemGradeType m_eGradeType = KQ_ItemGradeType.none;
    private KQ_ItemTabType m_eItemTabType = KQ_ItemTabType.count;
    private GrowthBonus m_vBonus;
    private Callback? m_vClickEvent;

    public enum E_LABELs
    {
        grade,
        hoding,
        result,
        empty,
        count,
    }

    /// <summary>Price of the plan in gold.</summary>
    [NotContent]
    public long a_lCost { get; private set; }

    /// <summary>The plan: materials for each item that is levelled up, in the order in which they are used.</summary>
    [NotContent]
    public OrderedDictionary<long, List<KQ_GearItem>> a_dicTARGETs { get; } = [];

    /// <summary>True if the player has ticked this grade.</summary>
    public bool IsCheck => m_vSelectMark.Chosen;

    private bool HasItems => m_vHoldingByTabGroup.Count > 0;

    /// <summary>Number of items that are left after the work.</summary>
    private int RemainingCount
    {
        get
        {
            var iUsedCount = a_dicTARGETs.Values.Sum(vMaterials => vMaterials.Count);
            return m_vHoldingByTabGroup.Count - iUsedCount;
        }
    }

    public Label? GetLabel(E_LABELs eLabel) => m_vLABELs.ElementAtOrDefault((int)eLabel);

    /// <summary>Shows the items of a tab that have this grade.</summary>
    /// <param name="iGuildBuffValue">Bonus from the guild skill in percent.</param>
    /// <param name="iGuildTerrRankValue">Bonus from the guild war in percent.</param>
    /// <param name="vClickEvent">Runs when the player has ticked or unticked the grade.</param>
    public void ResetCTRL(
        KQ_ItemTabType eTabType,
        KQ_ItemGradeType eGradeType,
        int iGuildBuffValue,
        int iGuildTerrRankValue,
        Callback? vClickEvent
    )
    {
        m_eItemTabType = eTabType;
        m_eGradeType = eGradeType;
        m_vClickEvent = vClickEvent;
        ResetGrade();
        ResetBonus(iGuildBuffValue, iGuildTerrRankValue);
    }

    /// <summary>Changes the guild's bonuses, and plans again.</summary>
    public void ResetBonus(int iGuildBuffValue, int iGuildTerrRankValue)
    {
        m_vBonus = new(iGuildBuffValue, iGuildTerrRankValue);
        Predict();
    }

    /// <summary>Called when the player presses the checkbox.</summary>
    public void OnSelectObject()
    {
        m_vSelectMark.Chosen = !m_vSelectMark.Chosen;
        Predict();
        ExecDelegate(m_vClickEvent);
    }

    /// <summary>
    /// Plans which items are levelled up with which materials, and shows how many items will be left.
    /// </summary>
    public void Predict()
    {
        a_lCost = 0;
        a_dicTARGETs.Clear();

        // Find all items that can be used, and those among them that can be materials.
        SetHoldingByTabGroup();
        SetMaterialITEMs();

        // Plan which materials level up one item after the other, until no materials are left.
        var hasEnoughMaterials = true;
        while (hasEnoughMaterials && SetTargetITEM() is { } vNextItem)
            hasEnoughMaterials = SetPredictionOrganizeResult(vNextItem);

        ResetHoldingQuantity();
        ResetResultQuantity();
    }

    private void ResetGrade() => GetLabel(E_LABELs.grade)?.Text = SmithyTexts.GetGradeName(m_eGradeType);

    /// <summary>Shows how many items there are now.</summary>
    private void ResetHoldingQuantity()
    {
        GetLabel(E_LABELs.hoding)?.Text = HasItems ? SmithyTexts.FormatAmount(m_vHoldingByTabGroup.Count) : "";
        GetLabel(E_LABELs.empty)?.Owner.SetActive(IsCheck && !HasItems);
    }

    /// <summary>Shows how many items will be left.</summary>
    private void ResetResultQuantity()
    {
        GetLabel(E_LABELs.result)?.Text = HasItems ? SmithyTexts.FormatAmount(RemainingCount) : "";
        m_vArrow.SetActive(HasItems);
    }

    /// <summary>
    /// Finds the items that can be used, if the player has ticked this grade. Equipped and locked items are left out.
    /// Those with the highest level come first, so that they are completed first.
    /// </summary>
    private void SetHoldingByTabGroup()
    {
        m_vHoldingByTabGroup.Clear();
        if (!IsCheck || Account.GetCharacterDB() is not { } vHero)
            return;

        var vItems = vHero
            .a_vITEMs.OfType<KQ_GearItem>()
            .Where(vItem => vItem.a_eGrade == m_eGradeType && vItem.a_vItemData?.a_eTabType == m_eItemTabType)
            .Where(vItem => !vItem.a_bLock && vItem.IsEquipped(vHero) == KQ_EquipType.none)
            .OrderByDescending(vItem => vItem.a_iUpgrade);

        // The plan raises the levels of these copies. It needs no stats, and copying without them is faster.
        m_vHoldingByTabGroup.AddRange(vItems.Select(vItem => vItem.CopyWithoutStats()));
    }

    /// <summary>Finds the items of level 1, which can be used as materials.</summary>
    private void SetMaterialITEMs()
    {
        m_vMaterialObject.Clear();
        foreach (var vItem in m_vHoldingByTabGroup.Where(vItem => vItem.a_iUpgrade == 1))
            m_vMaterialObject.Enqueue(vItem);
    }

    /// <summary>
    /// Returns the next item to level up: one that has been levelled up before, or else one of the materials. Returns
    /// null if there is none.
    /// </summary>
    private KQ_GearItem? SetTargetITEM()
    {
        var vBegun = m_vHoldingByTabGroup.Find(vItem => vItem.a_iUpgrade != 1 && Growth.CanGrow(vItem));
        if (vBegun != null)
            return vBegun;

        return m_vMaterialObject.TryDequeue(out var vUnused) ? vUnused : null;
    }

    /// <summary>
    /// Adds materials to the plan until the target has its highest level. Returns false if there were not enough.
    /// </summary>
    private bool SetPredictionOrganizeResult(KQ_GearItem vTarget)
    {
        while (Growth.CanGrow(vTarget) && m_vMaterialObject.TryDequeue(out var vMaterial))
        {
            a_dicTARGETs.TryAdd(vTarget.a_lGUID, []);
            a_dicTARGETs[vTarget.a_lGUID].Add(vMaterial);
            a_lCost += Growth.GetPrice(vTarget, vMaterial, bOdin: false);
            Growth.AddExperience(vTarget, m_vBonus.AddTo(Growth.GetMaterialExperience(vMaterial)));
        }

        return !Growth.CanGrow(vTarget);
    }
}
