namespace Orvane.Game;

// The skills of all heroes, as a table of the account.
public partial class KQ_AccountCtrl
{
    /// <summary>Replaces the skills of all heroes with those of the table.</summary>
    public virtual bool LoadSKILLs(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        foreach (var vHero in Heroes)
            vHero.ClearCharSkill();

        foreach (var vRow in vDATA)
            LoadSkill(vRow);

        return true;
    }

    /// <summary>Writes the skills of all heroes in the format that <see cref="LoadSKILLs"/> reads.</summary>
    /// <param name="iTable">Number of the table in the data.</param>
    public virtual void SaveSKILLs(JsonNode vDATA, int iTable)
    {
        var vRows = JsonNode.Array();
        for (byte btSlot = 0; btSlot < m_btSlotCount; btSlot++)
            SaveSKILLs(vRows, btSlot);

        var vTable = JsonNode.Object();
        KQ_JSONCtrl.Set(vTable, m_strTableTypeKEY, (int)KQ_TableType.Skill);
        vTable[m_strValuesKEY] = vRows;
        vDATA[$"table{iTable}"] = vTable;
    }

    /// <summary>Adds a row for each skill of the hero in the slot.</summary>
    public virtual void SaveSKILLs(JsonNode vDATA, byte btCharSLOT)
    {
        if (GetCharDB(btCharSLOT) is not { } vHero)
            return;

        foreach (var (iID, vSkill) in vHero.a_dicSKILLs)
        {
            if (vSkill.ToJSON() is not { } vRow)
                continue;

            KQ_JSONCtrl.Set(vRow, m_strSkillIDKEY, iID);
            KQ_JSONCtrl.Set(vRow, m_strSlotIndex, btCharSLOT);
            KQ_JSONCtrl.Set(vRow, m_strIsEquipSkill, vHero.IsEquippedSkills(vSkill) ? 1 : 0);
            vDATA.Add(vRow);
        }
    }

    /// <summary>Adds the skill of a row to its hero, and equips it if the row says so.</summary>
    private void LoadSkill(JsonNode vRow)
    {
        var iID = KQ_JSONCtrl.GetINT(vRow, m_strSkillIDKEY);
        var vHero = FindOwner(vRow);
        var vSkill = CreateSkill(iID);
        if (vHero == null || vSkill == null)
        {
            Log.Warning($"Skill {iID} is ignored: it is unknown, or there is no hero in its slot.");
            return;
        }

        vHero.AddSKILL(vSkill, bOverwrite: true);
        vSkill.FromJSON(vRow);
        var bEquipped = KQ_JSONCtrl.GetBYTE(vRow, m_strIsEquipSkill) == 1;
        vSkill.a_IsEquip = bEquipped;
        if (bEquipped)
            vHero.EquipSkill(vSkill);

        vSkill.UpdateSTATs();
    }

    /// <summary>Returns null if there is no such skill.</summary>
    private static KQ_CharSkillBase? CreateSkill(int iID)
    {
        var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iID);
        return KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vRow);
    }
}
