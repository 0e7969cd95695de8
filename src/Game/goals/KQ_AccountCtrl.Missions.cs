/*
 * Sends changed missions to the service and takes the confirmed rows back. A mission stays marked
 * by a_bUpdate until the commit reply contains it, so a failed exchange leaves it marked for the
 * next DoAPI_MISSIONS_UPDATE. A successful commit ends by setting m_eSTEP to Next.
 */
namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    public virtual bool LoadMISSIONs(JsonNode? vDATA) => KQ_MissionMGR.a_inst.LoadMISSIONs(vDATA);

    /// <summary>Sends the missions that have changed; <paramref name="onFinish"/> runs however that ended.</summary>
    public IEnumerator DoAPI_MISSIONS_UPDATE(Callback? onFinish)
    {
        var vChanged = KQ_MissionMGR.a_inst.Missions.Where(vMission => vMission.a_bUpdate);
        var vRows = JsonNode.Array(vChanged.Select(vMission => Signed(vMission.ToAPI())));
        // With nothing changed no request goes out, but onFinish still runs.
        if (vRows.Count > 0)
            yield return APIUpdate(STEP.API_MISSIONS_UPDATE, null, Uri.EscapeDataString(vRows.ToString()));

        ExecDelegate(onFinish);
    }

    public void OnAPI_MISSIONS_UPDATE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SAVE_JSON(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE, STEP.API_COMMIT_UPDATE_MISSION);

    public void OnAPI_COMMIT_UPDATE_MISSION(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!OnAPI_WWWRESULT_CHECK(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE)
            || !OnAPI_RESULT_CHECK(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE)
            || !PassOrRetry(vRESULT.Rows("table1").Count > 0, STEP.API_BEGIN_UPDATE))
            return;

        foreach (var vRow in vRESULT.Rows("table1"))
        {
            // Rows are matched by GUID, and one that the account does not hold is skipped; a
            // mission missing from the reply keeps its mark.
            if (KQ_MissionMGR.a_inst.GetMission(KQ_JSONCtrl.GetLONG(vRow, "GUID")) is { } vMission)
            {
                vMission.FromJSON(vRow);
                vMission.a_bUpdate = false;
            }
        }

        m_eSTEP = STEP.Next;
    }
}
