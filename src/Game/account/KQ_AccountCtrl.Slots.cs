namespace Orvane.Game;

// The heroes of the account. Each of the three slots belongs to a class.
public partial class KQ_AccountCtrl
{
    private readonly KQ_CharacterDB?[] m_vCHARs = new KQ_CharacterDB?[m_btSlotCount];
    private byte m_btSlotIndex = m_btSlotCount;

    /// <summary>The slot of the selected hero. Not a valid slot until a hero has been selected.</summary>
    public byte a_btSlotIndex => m_btSlotIndex;

    /// <summary>All heroes of the account, including the placeholders of <see cref="GetCharacterDB(byte)"/>.</summary>
    public IEnumerable<KQ_CharacterDB> Heroes => m_vCHARs.OfType<KQ_CharacterDB>();

    public virtual bool IsValidSLOT(byte btSlot) => btSlot < m_btSlotCount;

    /// <summary>
    /// Returns the hero of a slot. If the slot is empty, creates a placeholder of its class, whose serial number is 0.
    /// </summary>
    public virtual KQ_CharacterDB? GetCharacterDB(byte btSlot)
    {
        if (!IsValidSLOT(btSlot))
            return null;

        m_vCHARs[btSlot] ??= CreatePlaceholder(btSlot);
        return m_vCHARs[btSlot];
    }

    public virtual KQ_CharacterDB? GetCharacterDB() => GetCharacterDB(m_btSlotIndex);

    /// <summary>Returns the hero of a slot, or null if the slot is empty.</summary>
    public KQ_CharacterDB? GetCharDB(byte btSlot) => IsValidSLOT(btSlot) ? m_vCHARs[btSlot] : null;

    /// <summary>Selects the hero of a slot. Returns false if there is no such slot.</summary>
    public virtual bool ResetSlotIndex(byte btSlot)
    {
        if (!IsValidSLOT(btSlot))
            return false;

        m_btSlotIndex = btSlot;
        return true;
    }

    /// <summary>Returns an item of the selected hero, or null if they don't have it.</summary>
    public KQ_ItemBase? GetItem(long lGUID) => GetCharDB(m_btSlotIndex)?.a_vITEMs.Find(vItem => vItem.a_lGUID == lGUID);

    public void DeleteItem(long lGUID)
    {
        if (GetItem(lGUID) is { } vItem)
            m_vCHARs[m_btSlotIndex]!.a_vITEMs.Remove(vItem);
    }

    /// <summary>Calculates the stats of all heroes again.</summary>
    public void UpdateSTATs()
    {
        foreach (var vHero in m_vCHARs)
            vHero?.UpdateSTATs();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        foreach (var vHero in m_vCHARs)
            vHero?.a_vBuffCMD.UpdateBuffTimer();
    }

    /// <summary>Returns the hero to whom a row of the account's data belongs, or null if the slot is empty.</summary>
    private KQ_CharacterDB? FindOwner(JsonNode vRow) =>
        GetCharDB(KQ_JSONCtrl.GetBYTE(vRow, m_strSlotIndex, m_btSlotCount));

    /// <summary>Like <see cref="FindOwner"/>, but logs a warning if the slot is empty.</summary>
    private KQ_CharacterDB? FindOwnerOrLog(JsonNode vRow, string strTable)
    {
        var vOwner = FindOwner(vRow);
        if (vOwner == null)
            Log.Warning($"A row of the {strTable} table is ignored: there is no hero in its slot.");

        return vOwner;
    }

    private static KQ_CharacterDB? CreateCharacter(int iClassID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ClassData>(KQ_ChartType.Class, iClassID) is { } vClass
            ? KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(vClass)
            : null;

    private static KQ_CharacterDB? CreatePlaceholder(byte btSlot)
    {
        var vHero = CreateCharacter(btSlot + 1);
        KQ_GlobalChartMGR.a_inst.AddAllSkill(vHero);
        vHero?.UpdateSTATs();
        return vHero;
    }
}
