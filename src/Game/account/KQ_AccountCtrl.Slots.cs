namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    private readonly KQ_CharacterDB?[] m_vCHARs = new KQ_CharacterDB?[m_btSlotCount];
    private byte m_btSlotIndex = m_btSlotCount;

    // The hero with whom the service would begin the next time.
    private byte m_btSlotOnRecord = m_btSlotCount;

    /// <summary>The current slot; no valid one until a character has been chosen.</summary>
    public byte a_btSlotIndex => m_btSlotIndex;

    /// <summary>The records that the slots hold, placeholders included.</summary>
    public IEnumerable<KQ_CharacterDB> Characters => m_vCHARs.OfType<KQ_CharacterDB>();

    public virtual bool IsValidSLOT(byte btSlot) => btSlot < m_btSlotCount;

    /// <summary>
    /// The slot's character. An empty slot first gets a placeholder of its class, whose serial number is 0.
    /// </summary>
    public virtual KQ_CharacterDB? GetCharacterDB(byte btSlot) =>
        IsValidSLOT(btSlot) ? m_vCHARs[btSlot] ??= CreatePlaceholder(btSlot) : null;

    public virtual KQ_CharacterDB? GetCharacterDB() => GetCharacterDB(m_btSlotIndex);

    /// <summary>What the slot holds, without making a placeholder.</summary>
    public KQ_CharacterDB? GetCharDB(byte btSlot) => IsValidSLOT(btSlot) ? m_vCHARs[btSlot] : null;

    public virtual bool ResetSlotIndex(byte btSlot)
    {
        if (!IsValidSLOT(btSlot))
            return false;

        m_btSlotIndex = btSlot;
        return true;
    }

    /// <summary>
    /// Has it written down with whom the player goes on. The service may have chosen another hero at a request that he
    /// has given up.
    /// </summary>
    public void WriteDownHero()
    {
        if (m_btSlotIndex != m_btSlotOnRecord)
            Start(DoAPI_CHARACTER_SELECT(m_btSlotIndex, null));
    }

    /// <summary>An item of the current character.</summary>
    public KQ_ItemBase? GetItem(long lGUID) => GetCharDB(m_btSlotIndex)?.a_vITEMs.Find(vItem => vItem.a_lGUID == lGUID);

    public void DeleteItem(long lGUID)
    {
        if (GetItem(lGUID) is { } vItem)
            m_vCHARs[m_btSlotIndex]!.a_vITEMs.Remove(vItem);
    }

    public void UpdateSTATs()
    {
        foreach (var vCharacter in m_vCHARs)
            vCharacter?.UpdateSTATs();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        foreach (var vCharacter in m_vCHARs)
            vCharacter?.a_vBuffCMD.UpdateBuffTimer();
    }

    /// <summary>The character in the slot that a row of the account's tables names.</summary>
    private KQ_CharacterDB? FindOwner(JsonNode vRow) =>
        GetCharDB(KQ_JSONCtrl.GetBYTE(vRow, m_strSlotIndex, m_btSlotCount));

    private KQ_CharacterDB? FindOwnerOrLog(JsonNode vRow, string strTable)
    {
        var vOwner = FindOwner(vRow);
        if (vOwner == null)
            Log.Warning($"A row of the {strTable} table is passed over: its slot holds no character.");

        return vOwner;
    }

    private static KQ_CharacterDB? CreateCharacter(int iClassID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ClassData>(KQ_ChartType.Class, iClassID) is { } vClass
            ? KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(vClass)
            : null;

    private static KQ_CharacterDB? CreatePlaceholder(byte btSlot)
    {
        var vCharacter = CreateCharacter(btSlot + 1);
        KQ_GlobalChartMGR.a_inst.AddAllSkill(vCharacter);
        vCharacter?.UpdateSTATs();
        return vCharacter;
    }
}
