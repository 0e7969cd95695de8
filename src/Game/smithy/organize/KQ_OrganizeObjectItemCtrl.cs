namespace Orvane.Game;

/// <summary>One grade of the organiser. Ticked, it foresees which level-1 items go into which others.</summary>
public class KQ_OrganizeObjectItemCtrl : KQ_SimpleComp
{
    /// <summary>By <see cref="E_LABELs"/>.</summary>
    [Needed]
    public Label[] m_vLABELs = [];

    [Needed]
    public Button m_vSelectMark = null!;

    [Needed]
    public SceneObject m_vArrow = null!;

    // All items in these are working copies.
    private readonly List<KQ_GearItem> m_vHoldingByTabGroup = [];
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

    [NotContent]
    public long a_lCost { get; private set; }

    /// <summary>The materials of each target's serial, both in the order of feeding.</summary>
    [NotContent]
    public OrderedDictionary<long, List<KQ_GearItem>> a_dicTARGETs { get; } = [];

    public bool IsCheck => m_vSelectMark.Chosen;

    private bool Holds => m_vHoldingByTabGroup.Count > 0;

    /// <summary>How many items will be left, those among them that can't grow or that nothing is fed to.</summary>
    private int Remaining => m_vHoldingByTabGroup.Count - a_dicTARGETs.Values.Sum(vFed => vFed.Count);

    public Label? GetLabel(E_LABELs eLabel) => m_vLABELs.ElementAtOrDefault((int)eLabel);

    public void ResetCTRL(
        KQ_ItemTabType eTabType,
        KQ_ItemGradeType eGradeType,
        int iGuildBuffValue,
        int iGuildTerrRankValue,
        Callback? vClickEvent
    )
    {
        (m_eItemTabType, m_eGradeType, m_vClickEvent) = (eTabType, eGradeType, vClickEvent);
        ResetGrade();
        ResetBonus(iGuildBuffValue, iGuildTerrRankValue);
    }

    public void ResetBonus(int iGuildBuffValue, int iGuildTerrRankValue)
    {
        m_vBonus = new(iGuildBuffValue, iGuildTerrRankValue);
        Predict();
    }

    public void OnSelectObject()
    {
        m_vSelectMark.Chosen ^= true;
        Predict();
        ExecDelegate(m_vClickEvent);
    }

    /// <summary>Counts anew, from what the bag holds now.</summary>
    public void Predict()
    {
        a_lCost = 0;
        a_dicTARGETs.Clear();
        SetHoldingByTabGroup();
        SetMaterialITEMs();
        var vTarget = SetTargetITEM();
        while (vTarget != null && SetPredictionOrganizeResult(vTarget))
            vTarget = SetTargetITEM();

        ResetHoldingQuantity();
        ResetResultQuantity();
    }

    private void ResetGrade() => GetLabel(E_LABELs.grade)?.Text = SmithyTexts.Grade(m_eGradeType);

    private void ResetHoldingQuantity()
    {
        GetLabel(E_LABELs.hoding)?.Text = Holds ? SmithyTexts.Amount(m_vHoldingByTabGroup.Count) : "";
        GetLabel(E_LABELs.empty)?.Owner.SetActive(IsCheck && !Holds);
    }

    private void ResetResultQuantity()
    {
        GetLabel(E_LABELs.result)?.Text = Holds ? SmithyTexts.Amount(Remaining) : "";
        m_vArrow.SetActive(Holds);
    }

    private void SetHoldingByTabGroup()
    {
        m_vHoldingByTabGroup.Clear();
        if (!IsCheck || Account.GetCharacterDB() is not { } vCharacter)
            return;

        m_vHoldingByTabGroup.AddRange(
            vCharacter
                .a_vITEMs.OfType<KQ_GearItem>()
                .Where(vItem => vItem.a_eGrade == m_eGradeType && vItem.a_vItemData?.a_eTabType == m_eItemTabType)
                .Where(vItem => !vItem.a_bLock && vItem.IsEquipped(vCharacter) == KQ_EquipType.none)
                .OrderByDescending(vItem => vItem.a_iUpgrade)
                .Select(vItem => vItem.BareCopy())
        );
    }

    private void SetMaterialITEMs()
    {
        m_vMaterialObject.Clear();
        foreach (var vItem in m_vHoldingByTabGroup.Where(vItem => vItem.a_iUpgrade == 1))
            m_vMaterialObject.Enqueue(vItem);
    }

    // Items that have begun to grow come first.
    private KQ_GearItem? SetTargetITEM() =>
        m_vHoldingByTabGroup.Find(vItem => vItem.a_iUpgrade != 1 && Growth.CanGrow(vItem))
        ?? (m_vMaterialObject.TryDequeue(out var vFresh) ? vFresh : null);

    /// <summary>Feeds one target; true when it has reached its cap.</summary>
    private bool SetPredictionOrganizeResult(KQ_GearItem vTarget)
    {
        while (Growth.CanGrow(vTarget) && m_vMaterialObject.TryDequeue(out var vMaterial))
        {
            a_dicTARGETs.TryAdd(vTarget.a_lGUID, []);
            a_dicTARGETs[vTarget.a_lGUID].Add(vMaterial);
            a_lCost += Growth.Price(vTarget, vMaterial, false);
            Growth.AddExperience(vTarget, m_vBonus.AddTo(Growth.ExperienceOf(vMaterial)));
        }

        return !Growth.CanGrow(vTarget);
    }
}
