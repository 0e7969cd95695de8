namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    public void OnAPI_LOAD_COSTUME(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckOptionalLoad(vRESULT, bERROR, STEP.API_LOAD_COSTUME))
            return;

        if (vRESULT.Rows("table0") is { Count: > 0 } vRows)
            LoadCostumes(vRows);

        m_eSTEP = STEP.Completed;
    }

    // Costumes come with a call of their own, which neither the save nor the creation of a character repeats.
    private static void KeepCostumes(KQ_CharacterDB? vBefore, KQ_CharacterDB vCharacter)
    {
        if (vBefore == null || vBefore.a_lSerialNO != vCharacter.a_lSerialNO)
            return;

        foreach (var vCostume in vBefore.a_vCOSTUMEITEMs)
            GiveCostume(vCharacter, vCostume, eSet => vBefore.IsCostumeEquipped(vCostume, eSet));
    }

    private static void GiveCostume(KQ_CharacterDB vCharacter, KQ_CostumeItem vCostume, Func<KQ_GearSetType, bool> isWorn)
    {
        vCharacter.AddCOSTUME(vCostume, false);
        vCostume.UpdateSTATs();
        if (vCostume.GetElementEquipState(vCharacter.a_eGearSetID))
            vCharacter.EquipElementCOSTUME(vCostume);

        for (var eSet = KQ_GearSetType.set_0; eSet < KQ_GearSetType.count; eSet++)
        {
            if (isWorn(eSet))
                vCharacter.EquipCOSTUME(vCostume, eSet);
        }
    }

    private void LoadCostumes(IEnumerable<JsonNode> vRows)
    {
        foreach (var vCharacter in Characters)
            vCharacter.ClearCostume();

        foreach (var vRow in vRows)
        {
            var iID = KQ_JSONCtrl.GetINT(vRow, m_strItemIDKEY);
            var vData = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(KQ_ChartType.CostumeItem, iID);
            if (OwnerOf(vRow) is not { } vCharacter || KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vData) is not { } vCostume)
            {
                Log.Warning($"Costume {iID} is passed over: it is unknown, or its slot holds no character.");
                continue;
            }

            vCostume.Parse(vRow);
            GiveCostume(vCharacter, vCostume, eSet => KQ_JSONCtrl.GetBYTE(vRow, m_strGearSetKEY + (int)eSet) == 1);
        }

        UpdateSTATs();
    }
}
