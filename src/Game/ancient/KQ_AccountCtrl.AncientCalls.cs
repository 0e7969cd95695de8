namespace Orvane.Game;

// The five changes to a character's ancient force. Each completion runs inside its handler, and only after a change.
public partial class KQ_AccountCtrl
{
    private long CurrentSerial => GetCharacterDB()?.a_lSerialNO ?? 0;

    /// <summary>Makes a set the one that the current character works on.</summary>
    public virtual IEnumerator DoAPI_SAVE_CHAR_ANCIENT(int iSetGroupID, bool useTicket, Callback? vResponse) =>
        APIUpdate(
            STEP.API_SAVE_CHAR_ANCIENT,
            null,
            m_strGameDB,
            m_lSerialNO,
            CurrentSerial,
            iSetGroupID,
            useTicket ? 1 : 0,
            vResponse
        );

    /// <param name="iReleaseGroupID">By part, the serial of the piece that is given up, or 0.</param>
    public virtual IEnumerator DoAPI_SAVE_ITEM_ANCIENT(
        int iSetGroupID,
        KQ_AncientPartFlag eRegPart,
        long[] iReleaseGroupID,
        Callback? vResponse
    ) =>
        APIUpdate(
            STEP.API_SAVE_ITEM_ANCIENT,
            null,
            [m_strGameDB, CurrentSerial, iSetGroupID, (int)eRegPart, .. iReleaseGroupID.Cast<object>(), vResponse]
        );

    public IEnumerator DoAPI_SAVE_RESOURCES_ANCIENT(int iSetGroupID, long[] lResourcesValue, Callback? vResponse) =>
        APIUpdate(
            STEP.API_SAVE_RESOURCES_ANCIENT,
            null,
            [
                m_strGameDB,
                m_lSerialNO,
                CurrentSerial,
                iSetGroupID,
                .. lResourcesValue.Select(lAmount => (object)(int)lAmount),
                vResponse,
            ]
        );

    public IEnumerator DoAPI_SAVE_LIBERATE_ANCIENT(int iSetGroupID, Callback? vResponse) =>
        APIUpdate(
            STEP.API_SAVE_LIBERATE_ANCIENT,
            null,
            m_strGameDB,
            m_lSerialNO,
            CurrentSerial,
            iSetGroupID,
            vResponse
        );

    public IEnumerator DoAPI_SAVE_PASSIVE_ANCIENT(
        KQ_AncientPassiveFlag btAncientPassive,
        int[] iGroupIDs,
        KQ_InfluenceType eCategoryType,
        Callback? vResponse
    ) =>
        APIUpdate(
            STEP.API_SAVE_PASSIVE_ANCIENT,
            null,
            [
                m_strGameDB,
                m_lSerialNO,
                CurrentSerial,
                (byte)btAncientPassive,
                .. iGroupIDs.Cast<object>(),
                (byte)eCategoryType,
                vResponse,
            ]
        );

    public void OnAPI_SAVE_CHAR_ANCIENT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyAncient(
            Reply(vRESULT, bERROR)
                .OnError(-50, () =>
                    CurrentScreen?.ShowBriefMessage(Localization.Format("text_key_ui_ancient_api_error_code", -50))
                )
                .OnError(-100, () => CurrentScreen?.MessageBox(
                        KQ_MBType.TwoButton,
                        Localization.Get("text_key_ui_change_ancient_shortage"),
                        [m_strOkKEY, "text_key_ui_cancel"],
                        [
                            [CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.OpenShopAncientTicket))],
                        ]
                    )),
            vResponse,
            (vCharacter, vRows, vReply) =>
            {
                vCharacter.ClearAncient();
                foreach (var vRow in vRows)
                    vCharacter.ParseAncientForceData(vRow);

                OnAPI_RESOURCE_UPDATE(vReply["table2"]);
            }
        );

    public void OnAPI_SAVE_ITEM_ANCIENT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyAncient(
            Reply(vRESULT, bERROR).OnError(-50, "text_key_ui_ancient_set_aready"),
            vResponse,
            (vCharacter, vRows, vReply) =>
            {
                vCharacter.ParseAncientForceData(vRows[0]);
                foreach (var vRow in vReply.Rows("table2"))
                    DeleteItem(KQ_JSONCtrl.GetLONG(vRow, "Delete GUID"));
            }
        );

    public void OnAPI_SAVE_RESOURCES_ANCIENT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyAncient(
            Reply(vRESULT, bERROR).OnError(-90, "text_key_ui_gold_shortage").OnError(-100, "text_key_ui_not_resource"),
            vResponse,
            (vCharacter, vRows, vReply) =>
            {
                var lFedBefore = FedTo(vCharacter);
                vCharacter.ParseAncientForceData(vRows[0]);
                OnAPI_RESOURCE_UPDATE(vReply["table2"]);
                CountAncientDeed(KQ_MissionConditionType.tribute_use, (int)(FedTo(vCharacter) - lFedBefore));
            }
        );

    public void OnAPI_SAVE_LIBERATE_ANCIENT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyAncient(Reply(vRESULT, bERROR), vResponse, (vCharacter, vRows, vReply) =>
        {
            vCharacter.ParseAncientForceData(vRows[0]);
            PayAndLearnAncient(vCharacter, vReply);
            CountAncientDeed(KQ_MissionConditionType.ancient_active_liberate);
        });

    public void OnAPI_SAVE_PASSIVE_ANCIENT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyAncient(
            Reply(vRESULT, bERROR).OnError(-80, "text_key_ui_gold_shortage"),
            vResponse,
            (vCharacter, vRows, vReply) =>
            {
                var eBefore = vCharacter.a_eAncientPassive;
                vCharacter.a_eAncientPassive = (KQ_AncientPassiveFlag)KQ_JSONCtrl.GetBYTE(vRows[0], "AncientPassive");
                PayAndLearnAncient(vCharacter, vReply);
                if ((vCharacter.a_eAncientPassive & ~eBefore) != vCharacter.AncientPassiveFlag(KQ_InfluenceType.Final))
                    CountAncientDeed(KQ_MissionConditionType.ancient_category_passive_liberate);
            }
        );

    private static long FedTo(KQ_CharacterDB vCharacter) =>
        vCharacter.a_dicAncientForce.Values.Sum(vForce => vForce.a_lResources.Sum(iAmount => (long)iAmount));

    private static void CountAncientDeed(KQ_MissionConditionType eDeed, int iTimes = 1) =>
        KQ_MissionMGR.a_inst.AddMissionCheck(KQ_MissionType.challenge, eDeed, iTimes);

    private void PayAndLearnAncient(KQ_CharacterDB vCharacter, JsonNode vReply)
    {
        OnAPI_RESOURCE_UPDATE(vReply["table2"]);
        foreach (var vRow in vReply.Rows("table3"))
            vCharacter.HoldAncientSkill(KQ_JSONCtrl.GetINT(vRow, "SkillID"));

        OnAPI_SKILL_LEARN_UPDATE(vReply["table3"]);
    }

    private void ApplyAncient(
        StepReply vStep,
        Callback? vResponse,
        Action<KQ_CharacterDB, JsonNode, JsonNode> onApply
    ) =>
        vStep
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                m_eSTEP = STEP.Completed;
                if (vReply["table1"] is not { Count: > 0 } vRows || GetCharacterDB() is not { } vCharacter)
                    return;

                onApply(vCharacter, vRows, vReply);
                vCharacter.AncientActiveCheck(vCharacter);
                vCharacter.UpdateSTATs();
                ExecDelegate(vResponse);
            });
}
