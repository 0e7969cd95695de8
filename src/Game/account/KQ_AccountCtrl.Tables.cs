namespace Orvane.Game;

// Reads the tables of the account's data, such as heroes, items and skills.
public partial class KQ_AccountCtrl
{
    /// <summary>Path of a file with tables that replace those of the service. Usually there is none.</summary>
    public static string m_strDataPath => KQ_ResMGR.a_strDataPath + "/Data.quib";

    /// <summary>
    /// Reads the file at <see cref="m_strDataPath"/>, if there is one. The game never writes it. If it cannot be read,
    /// it is ignored.
    /// </summary>
    public virtual void LoadFromFILE()
    {
        if (!File.Exists(m_strDataPath))
            return;

        if (KQ_JSONCtrl.TryLoadFromFile(m_strDataPath, out var vDATA, out var strError))
            LoadFromJSON(vDATA);
        else
            Log.Warning($"The file with account tables is ignored: {strError}");
    }

    /// <summary>Reads "table0", "table1" and so on, until one is missing or not valid.</summary>
    public virtual void LoadFromJSON(JsonNode? vDATA)
    {
        for (var i = 0; vDATA?[$"table{i}"] is { } vTable; i++)
        {
            if (!LoadFromJSON((KQ_TableType)KQ_JSONCtrl.GetBYTE(vTable, m_strTableTypeKEY), vTable[m_strValuesKEY]))
                return;
        }
    }

    /// <summary>Reads a table. Returns false if it is not valid.</summary>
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

    /// <summary>
    /// Reads the selected hero and the versions. Returns false if the API version is another one than before.
    /// </summary>
    public virtual bool LoadAccount(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        var lVersion = KQ_JSONCtrl.GetLONG(vDATA, m_strVerAPI);
        if (m_lVerAPI != 0 && m_lVerAPI != lVersion)
            return false;

        m_lVerAPI = lVersion;
        m_btSlotIndex = KQ_JSONCtrl.GetBYTE(vDATA, m_strSlotIndex, m_btSlotIndex);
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
    /// Reads the heroes. A hero who was loaded before normally stays the same object and only gets new values, because
    /// an open stage refers to them.
    /// </summary>
    public virtual bool LoadCHARs(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        // Select the first slot if the player has heroes but none is selected.
        if (vDATA.Count > 0 && !IsValidSLOT(m_btSlotIndex))
            m_btSlotIndex = 0;

        KQ_CharacterDB?[] vBefore = [.. m_vCHARs];
        Array.Clear(m_vCHARs);
        foreach (var vRow in vDATA)
            LoadHero(vRow, vBefore);

        return true;
    }

    /// <summary>Puts the hero of a row into their slot.</summary>
    /// <param name="vBefore">The heroes of all slots before the load.</param>
    private void LoadHero(JsonNode vRow, KQ_CharacterDB?[] vBefore)
    {
        var btSlot = KQ_JSONCtrl.GetBYTE(vRow, m_strSlotIndex, m_btSlotCount);
        if (!IsValidSLOT(btSlot))
        {
            Log.Warning($"The hero of slot {btSlot} is ignored: there is no such slot.");
            return;
        }

        var vOldHero = vBefore[btSlot];
        var vHero = CanReuse(vOldHero, vRow) ? vOldHero : CreateCharacter(ClassOf(vRow));
        if (vHero == null)
        {
            Log.Warning($"The hero of slot {btSlot} is ignored: their class is unknown.");
            return;
        }

        m_vCHARs[btSlot] = vHero;
        vHero.FromJSON(vRow);

        // A new object for the same hero takes over the data of mercenaries: the result of a training may not have been
        // saved yet.
        var bIsSameHero = vHero.a_lSerialNO > 0 && vHero.a_lSerialNO == vOldHero?.a_lSerialNO;
        if (bIsSameHero)
            vHero.m_vMercenaryData = vOldHero!.m_vMercenaryData;
    }

    /// <summary>Reads the mercenary data of each hero.</summary>
    public virtual bool LoadMercenary(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        foreach (var vRow in vDATA)
        {
            if (FindOwnerOrLog(vRow, "mercenary") is not { } vHero)
                continue;

            ReadTrainingCount(vHero, vRow);
            vHero.ParseMercenaryData(vRow);
        }

        return true;
    }

    /// <summary>
    /// Reads how often a hero has trained. If the service doesn't count that, the game's own count stays.
    /// </summary>
    private void ReadTrainingCount(KQ_CharacterDB vHero, JsonNode vRow)
    {
        if (vRow["Clears"] == null)
            return;

        var btSlot = KQ_JSONCtrl.GetBYTE(vRow, m_strSlotIndex);
        var iTrainings = KQ_JSONCtrl.GetINT(vRow, "Clears");

        // If the service has counted more trainings, it has saved the last one, and only its reply was lost.
        var bIsLastTrainingSaved = iTrainings > KQ_ResMGR.a_inst.a_iMiniGameClearCount[btSlot];
        if (vHero == Trainee && bIsLastTrainingSaved)
            HasUnsavedTraining = false;

        KQ_ResMGR.a_inst.a_iMiniGameClearCount[btSlot] = iTrainings;
    }

    private static int ClassOf(JsonNode vRow) => KQ_JSONCtrl.GetINT(vRow, m_strClassKEY);

    /// <summary>Returns true if the row belongs to a hero who was loaded before and can be updated.</summary>
    private bool CanReuse(KQ_CharacterDB? vHero, JsonNode vRow)
    {
        if (vHero is not { a_lSerialNO: > 0 })
            return false;

        if (vHero.a_lSerialNO != KQ_JSONCtrl.GetLONG(vRow, KQ_Constant.m_strSerialKEY))
            return false;

        // The game's tables are loaded again at each login. The hero must then be created again from the new rows.
        if (vHero.a_vClassData != KQ_ClassData.GetClassData((KQ_ClassType)ClassOf(vRow)))
            return false;

        // The service does not know yet what this hero has earned in the running stage. So the row is read into a new
        // object. After the load, KeepUnpaidEarnings puts the old object back in its place.
        return vHero != HeroWithUnpaidEarnings;
    }
}
