namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    public virtual bool LoadSKILLs(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        var dicBefore = Heroes
            .SelectMany(vCharacter => vCharacter.a_dicSKILLs.Values.Select(vSkill => (vCharacter, vSkill)))
            .ToDictionary(vOne => (vOne.vCharacter, vOne.vSkill.a_iID), vOne => vOne.vSkill);
        foreach (var vCharacter in Heroes)
            vCharacter.ClearCharSkill();

        foreach (var vRow in vDATA)
            LoadSkill(vRow, dicBefore);

        return true;
    }

    /// <summary>
    /// Writes the skill table, in the form that <see cref="LoadSKILLs"/> reads, under its table number.
    /// </summary>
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

    /// <summary>Appends the rows of one character's skills.</summary>
    public virtual void SaveSKILLs(JsonNode vDATA, byte btCharSLOT)
    {
        if (GetCharDB(btCharSLOT) is not { } vCharacter)
            return;

        foreach (var (iID, vSkill) in vCharacter.a_dicSKILLs)
        {
            if (vSkill.ToJSON() is { } vRow)
            {
                KQ_JSONCtrl.Set(vRow, m_strSkillIDKEY, iID);
                KQ_JSONCtrl.Set(vRow, m_strSlotIndex, btCharSLOT);
                KQ_JSONCtrl.Set(vRow, m_strIsEquipSkill, vCharacter.IsEquippedSkills(vSkill) ? 1 : 0);
                vDATA.Add(vRow);
            }
        }
    }

    private void LoadSkill(JsonNode vRow, Dictionary<(KQ_CharacterDB, int), KQ_CharSkillBase> dicBefore)
    {
        var iID = KQ_JSONCtrl.GetINT(vRow, m_strSkillIDKEY);
        var vData = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iID);
        if (
            FindOwner(vRow) is not { } vCharacter
            || (dicBefore.GetValueOrDefault((vCharacter, iID)) ?? KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vData))
                is not { } vSkill
        )
        {
            Log.Warning($"Skill {iID} is passed over: it is unknown, or its slot holds no character.");
            return;
        }

        vCharacter.AddSKILL(vSkill, true);
        vSkill.FromJSON(vRow);
        bool bEquipped = vSkill.a_IsEquip = KQ_JSONCtrl.GetBYTE(vRow, m_strIsEquipSkill) == 1;
        if (bEquipped)
            vCharacter.EquipSkill(vSkill);

        vSkill.UpdateSTATs();
    }
}
