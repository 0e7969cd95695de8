namespace Orvane.Game;

/// <summary>Keeps, for each equipment part, the best newly gained item that beats the worn one.</summary>
public class KQ_ShiftItemMGR : KQ_SimpleMGR
{
    private const int TopOptionGrade = 3;

    private readonly KQ_GearItem?[] m_vShiftItemCache = new KQ_GearItem?[(int)KQ_EquipPart.count];

    // The serials of what any hero has found and not decided on. The candidates go with the next run, another hero or
    // the end of the game.
    private readonly HashSet<long> m_lFound = [];
    private bool m_bFoundChanged;
    private Action? m_onFound;

    public static KQ_ShiftItemMGR a_inst => KQ_SingletonOBJ<KQ_ShiftItemMGR>.a_inst;

    /// <summary>The offer that is running, if any.</summary>
    public KQ_ShiftItemCtrl? a_vCtrl { get; set; }

    /// <summary>The items that have been put on and that the town has yet to hear of.</summary>
    public List<KQ_GearItem> a_vChangeDATA { get; } = [];

    public IReadOnlyList<KQ_GearItem?> Candidates => m_vShiftItemCache;

    /// <summary>For the local configuration.</summary>
    public string Found
    {
        get => string.Join(' ', m_lFound);
        set
        {
            m_lFound.Clear();
            foreach (var strSerial in value.Split(' '))
            {
                if (long.TryParse(strSerial, out var lSerial))
                    m_lFound.Add(lSerial);
            }
        }
    }

    /// <summary>
    /// Makes the offer and then runs the completion; with nothing to offer there is only the completion.
    /// </summary>
    public void DoOpenShiftCtrl(Callback? vFinish)
    {
        var vScreen = CurrentScreen;
        vScreen?.CloseUI(a_vCtrl.OrNull()?.Owner);
        a_vCtrl = null;
        if (Account.GetCharacterDB() is not { } vCharacter)
            return;

        // Since it was gained, an item may have been sold or put on, or the worn one may have overtaken it.
        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
        {
            if (
                m_vShiftItemCache[(int)ePart] is { } vItem
                && !(vCharacter.a_vITEMs.Contains(vItem) && Inspection(vItem, ePart))
            )
            {
                m_vShiftItemCache[(int)ePart] = null;
            }
        }

        if (Array.TrueForAll(m_vShiftItemCache, vItem => vItem == null))
        {
            ExecDelegate(vFinish);
            return;
        }

        // Strokes that were for something else put nothing on.
        MisclickGuard.NotePayment();
        a_vCtrl = vScreen?.AddPopup<KQ_ShiftItemCtrl>(KQ_Constant.m_strShiftItem);
        a_vCtrl.OrNull()?.a_vShiftCache = m_vShiftItemCache;
        a_vCtrl.OrNull()?.ResetShiftCtrl(KQ_EquipPart.weapon, vFinish);
    }

    /// <summary>
    /// Makes candidates again of all that the hero has found and not decided on, as long as it is better.
    /// </summary>
    public void Recall()
    {
        if (m_lFound.Count == 0 || Account.GetCharacterDB() is not { } vCharacter)
            return;

        m_lFound.IntersectWith(Account.Heroes.SelectMany(vOwner => vOwner.a_vITEMs).Select(vItem => vItem.a_lGUID));
        foreach (
            var vItem in vCharacter.a_vITEMs.OfType<KQ_GearItem>().Where(vItem => m_lFound.Contains(vItem.a_lGUID))
        )
        {
            AddShiftITEM(vItem);
        }
    }

    /// <summary>
    /// Whoever has put on or declined a find has no use for what is no better. An earlier run may have brought better.
    /// </summary>
    public void Settle(KQ_GearItem vItem)
    {
        var ePart = vItem.a_vItemData!.a_eEquipPartID;
        m_vShiftItemCache[(int)ePart] = null;
        m_lFound.RemoveWhere(lSerial =>
            Account.GetItem(lSerial) is KQ_GearItem vFound
            && vFound.a_vItemData?.a_eEquipPartID == ePart
            && !Inspection(vItem, vFound)
        );
        SaveFoundSoon();
    }

    public void ClearCache() => Array.Clear(m_vShiftItemCache);

    public void AddShiftITEM(KQ_GearItem? vITEM)
    {
        if (
            vITEM?.a_vItemData is not { a_eEquipPartID: < KQ_EquipPart.count and var ePart }
            || !Inspection(vITEM, ePart)
        )
        {
            return;
        }
        if (m_vShiftItemCache[(int)ePart] is not { } vCandidate || Inspection(vCandidate, vITEM))
            m_vShiftItemCache[(int)ePart] = vITEM;
        if (m_lFound.Add(vITEM.a_lGUID))
            SaveFoundSoon();
    }

    /// <summary>True when the item beats what the current character wears on that part.</summary>
    public bool Inspection(KQ_GearItem vGear, KQ_EquipPart ePart) =>
        Account.GetCharacterDB() is { } vCharacter
        && (vCharacter.GetGearItem(ePart) is not { } vWorn || Inspection(vWorn, vGear));

    /// <summary>True when the second item is the better one.</summary>
    public bool Inspection(KQ_GearItem vItem1, KQ_GearItem vItem2) => CompareITEM(vItem1, vItem2) < 0;

    /// <summary>By main stat, then by the number of options of each grade, the top grade first.</summary>
    public int CompareITEM(KQ_GearItem vItem1, KQ_GearItem vItem2)
    {
        int iOrder = vItem1.a_iPureMainSTAT.CompareTo(vItem2.a_iPureMainSTAT);
        for (int iGrade = TopOptionGrade; iOrder == 0 && iGrade >= 0; iGrade--)
            iOrder = OptionsOfGrade(vItem1, iGrade).CompareTo(OptionsOfGrade(vItem2, iGrade));
        return iOrder;
    }

    private void SaveFoundSoon()
    {
        m_bFoundChanged = true;
        AtEndOfFrame(m_onFound ??= SaveFound);
    }

    private void SaveFound()
    {
        if (m_bFoundChanged)
            KQ_ResMGR.a_inst.SaveFoundGear();
        m_bFoundChanged = false;
    }

    private static int OptionsOfGrade(KQ_GearItem vItem, int iGrade) =>
        vItem.a_dicItemOptions.Values.Count(vOption =>
            KQ_FormulaData.GetOptionRATEtoINDEX(vOption.a_fOptionRating) == iGrade
        );
}
