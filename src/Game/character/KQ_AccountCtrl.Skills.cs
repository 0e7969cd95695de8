namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    public virtual bool LoadSKILLs(JsonNode? vDATA)
    {
        if (vDATA == null)
        {
            return false;
        }

        foreach (var vCharacter in Characters)
        {
            vCharacter.ClearCharSkill();
        }

        foreach (var vRow in vDATA)
        {
            LoadSkill(vRow);
        }

        return true;
    }

    private void LoadSkill(JsonNode vRow)
    {
        var iID = KQ_JSONCtrl.GetINT(vRow, m_strSkillIDKEY);
        var vData = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iID);
        if (OwnerOf(vRow) is not { } vCharacter || KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vData) is not { } vSkill)
        {
            Log.Warning($"Skill {iID} is passed over: it is unknown, or its slot holds no character.");
            return;
        }

        vCharacter.AddSKILL(vSkill, true);
        vSkill.FromJSON(vRow);
        if (KQ_JSONCtrl.GetBYTE(vRow, m_strIsEquipSkill) == 1)
        {
            vCharacter.EquipSkill(vSkill);
        }

        vSkill.UpdateSTATs();
    }
}
