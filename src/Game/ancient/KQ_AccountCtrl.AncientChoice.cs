/*
 * Sends the current character's choice of ancient set, with serial number 0 if there is no
 * character, and rebuilds that character's progress from the reply.
 */
namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    /// <summary>Makes a set the one that the current character works on.</summary>
    public virtual IEnumerator DoAPI_SAVE_CHAR_ANCIENT(int iSetGroupID, bool useTicket, Callback? vResponse) => APIUpdate(
        STEP.API_SAVE_CHAR_ANCIENT, null,
        m_strGameDB, m_lSerialNO, GetCharacterDB()?.a_lSerialNO ?? 0, iSetGroupID, useTicket ? 1 : 0, vResponse);

    public void OnAPI_SAVE_CHAR_ANCIENT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) => Reply(vRESULT, bERROR)
        .Refuse(-50, () => KQ_UIBase.a_vCurrentUI.OrNone()?.MessageBox(
            KQ_MBType.OneButton, Localization.Format("text_key_ui_ancient_api_error_code", -50), [m_strOkKEY], bTimer: true))
        .Refuse(-100, () => KQ_UIBase.a_vCurrentUI.OrNone()?.MessageBox(
            KQ_MBType.TwoButton, Localization.Get("text_key_ui_change_ancient_shortage"), [m_strOkKEY, "text_key_ui_cancel"],
            [[CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.OpenShopUpgradeStone))]]))
        .RetryOtherCodes()
        .Apply(vReply =>
        {
            // Comes before the check, so the step also completes without rows or a character,
            // though vResponse does not run then.
            m_eSTEP = STEP.Completed;
            if (vReply["table1"] is not { Count: > 0 } vRows || GetCharacterDB() is not { } vCharacter)
                return;

            // ParseAncientForceData only adds or replaces single sets by id, so sets absent from
            // the reply would otherwise remain.
            vCharacter.ClearAncient();
            foreach (var vRow in vRows)
                vCharacter.ParseAncientForceData(vRow);

            OnAPI_RESOURCE_UPDATE(vReply["table2"]);
            // Runs last, so that the callback finds the new sets and resources in place.
            ExecDelegate(vResponse);
        });
}
