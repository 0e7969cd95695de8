namespace Orvane.Game;

// The account's typed tables, as the data load brings them and as the tables file holds them.
public partial class KQ_AccountCtrl
{
    public static string m_strDataPath => KQ_ResMGR.a_strDataPath + "/Data.quib";

    /// <summary>
    /// Reads the tables file, which the game never writes itself. One that cannot be read counts as none.
    /// </summary>
    public virtual void LoadFromFILE()
    {
        if (!File.Exists(m_strDataPath))
            return;

        if (KQ_JSONCtrl.TryLoadFromFile(m_strDataPath, out var vDATA, out var strError))
            LoadFromJSON(vDATA);
        else
            Log.Warning($"The account tables file is passed over: {strError}");
    }

    /// <summary>Reads the tables of a document in order, up to the first that is missing or refused.</summary>
    public virtual void LoadFromJSON(JsonNode? vDATA)
    {
        for (var i = 0; vDATA?[$"table{i}"] is { } vTable; i++)
        {
            if (!LoadFromJSON((KQ_TableType)KQ_JSONCtrl.GetBYTE(vTable, m_strTableTypeKEY), vTable[m_strValuesKEY]))
                return;
        }
    }

    public virtual bool LoadFromJSON(KQ_TableType eType, JsonNode? vDATA) =>
        eType switch
        {
            KQ_TableType.Account => LoadAccount(vDATA),
            KQ_TableType.Resource => LoadRESOURCEs(vDATA),
            KQ_TableType.Character => LoadCHARs(vDATA),
            KQ_TableType.Inventory => LoadITEMs(vDATA),
            KQ_TableType.Stage => LoadSTAGEs(vDATA),
            KQ_TableType.Skill => LoadSKILLs(vDATA),
            KQ_TableType.Mission => LoadMISSIONs(vDATA),
            KQ_TableType.Ancient => LoadAncient(vDATA),
            KQ_TableType.Mercenary => LoadMercenary(vDATA),
            _ => false,
        };

    /// <summary>Refuses an account row of another API version than the one held.</summary>
    public virtual bool LoadAccount(JsonNode? vDATA)
    {
        var lVersion = KQ_JSONCtrl.GetLONG(vDATA, m_strVerAPI);
        if (vDATA == null || (m_lVerAPI != 0 && m_lVerAPI != lVersion))
            return false;

        m_lVerAPI = lVersion;
        m_btSlotIndex = m_btSlotOnRecord = KQ_JSONCtrl.GetBYTE(vDATA, m_strSlotIndex, m_btSlotIndex);
        m_lVerFILE = KQ_JSONCtrl.GetLONG(vDATA, m_strVerFILE, m_lVerFILE);
        return true;
    }

    public virtual bool LoadRESOURCEs(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        foreach (var vRow in vDATA)
            ReadResource((KQ_ResourceType)KQ_JSONCtrl.GetINT(vRow, m_strResourceTypeKEY), vRow, bAdd: false);

        return true;
    }

    /// <summary>
    /// A hero who was here before stays the same record with new values, and so do his items, skills and costumes. What
    /// a player has chosen on a screen, or is being asked about, is therefore the same thing after a reload. New tables
    /// make all of it anew.
    /// </summary>
    public virtual bool LoadCHARs(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        if (vDATA.Count > 0 && !IsValidSLOT(m_btSlotIndex))
            m_btSlotIndex = 0;

        KQ_CharacterDB?[] vBefore = [.. m_vCHARs];
        Array.Clear(m_vCHARs);
        foreach (var vRow in vDATA)
        {
            var btSlot = KQ_JSONCtrl.GetBYTE(vRow, m_strSlotIndex, m_btSlotCount);
            if (
                !IsValidSLOT(btSlot)
                || (HeldBefore(vBefore[btSlot], vRow) ?? CreateCharacter(ClassOf(vRow))) is not { } vCharacter
            )
            {
                Log.Warning(
                    $"The character of slot {btSlot} is passed over: there is no such slot, or its class is unknown."
                );
                continue;
            }

            m_vCHARs[btSlot] = vCharacter;
            vCharacter.FromJSON(vRow);

            // Mercenary points are no part of a run, and a training may have yet to be saved.
            if (vBefore[btSlot] is { a_lSerialNO: > 0 } vFormer && vFormer.a_lSerialNO == vCharacter.a_lSerialNO)
                vCharacter.m_vMercenaryData = vFormer.m_vMercenaryData;
        }

        return true;
    }

    public virtual bool LoadMercenary(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        foreach (var vRow in vDATA)
        {
            if (FindOwnerOrLog(vRow, "mercenary") is not { } vHero)
                continue;

            // A training that was cleared unheard is paid, and must not be saved once more.
            var (btSlot, iClears) = (KQ_JSONCtrl.GetBYTE(vRow, m_strSlotIndex), KQ_JSONCtrl.GetINT(vRow, "Clears"));
            if (vHero == Trainee && iClears > KQ_ResMGR.a_inst.a_iMiniGameClearCount[btSlot])
                KQ_ResMGR.a_inst.a_bMainGame = false;

            vHero.ParseMercenaryData(vRow);

            // Somebody else may have trained on this machine.
            KQ_ResMGR.a_inst.a_iMiniGameClearCount[btSlot] = iClears;
        }

        return true;
    }

    private static int ClassOf(JsonNode vRow) => KQ_JSONCtrl.GetINT(vRow, m_strClassKEY);

    // Every sign-in loads the tables anew, and what a hero has was made from their rows. So they make him anew, too.
    private KQ_CharacterDB? HeldBefore(KQ_CharacterDB? vFormer, JsonNode vRow) =>
        vFormer is { a_lSerialNO: > 0 }
        && vFormer.a_lSerialNO == KQ_JSONCtrl.GetLONG(vRow, KQ_Constant.m_strSerialKEY)
        && vFormer.a_vClassData == KQ_ClassData.GetClassData((KQ_ClassType)ClassOf(vRow))
        && vFormer != UnpaidFighter
            ? vFormer
            : null;
}
