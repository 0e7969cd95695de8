namespace Orvane.Game;

// Web calls about the ancient sets of the selected hero. The callback of each call is sent along as its last argument.
// The handler of the reply runs it if the call has changed something.
public partial class KQ_AccountCtrl
{
    // Error codes of these calls.
    public const int SameSetSelected = -50;
    public const int PartAlreadyRegistered = -50;
    public const int NotEnoughAncientTickets = -100;
    public const int NotEnoughTributes = -100;
    public const int NotEnoughGoldForTributes = -90;
    public const int NotEnoughGoldForPassive = -80;
    private long SelectedHeroSerial => GetCharacterDB()?.a_lSerialNO ?? 0;

    /// <summary>Selects an ancient set for the hero.</summary>
    /// <param name="useTicket">True to pay with a ticket, which only the first selection does not need.</param>
    public virtual IEnumerator DoAPI_SAVE_CHAR_ANCIENT(int iSetGroupID, bool useTicket, Callback? vResponse) =>
        APIUpdate(
            STEP.API_SAVE_CHAR_ANCIENT,
            onFinish: null,
            m_strGameDB,
            m_lSerialNO,
            SelectedHeroSerial,
            iSetGroupID,
            useTicket ? 1 : 0,
            vResponse
        );

    /// <summary>Registers items for a set, which uses them up.</summary>
    /// <param name="eRegPart">All parts that are registered then.</param>
    /// <param name="iReleaseGroupID">Serial numbers of the items by part. 0 for parts without a new item.</param>
    public virtual IEnumerator DoAPI_SAVE_ITEM_ANCIENT(
        int iSetGroupID,
        KQ_AncientPartFlag eRegPart,
        long[] iReleaseGroupID,
        Callback? vResponse
    ) =>
        APIUpdate(
            STEP.API_SAVE_ITEM_ANCIENT,
            onFinish: null,
            [m_strGameDB, SelectedHeroSerial, iSetGroupID, (int)eRegPart, .. iReleaseGroupID.Cast<object>(), vResponse]
        );

    /// <summary>Offers tributes to a set.</summary>
    /// <param name="lResourcesValue">Number of tributes of each kind, in the order in which the set needs them.</param>
    public IEnumerator DoAPI_SAVE_RESOURCES_ANCIENT(int iSetGroupID, long[] lResourcesValue, Callback? vResponse) =>
        APIUpdate(
            STEP.API_SAVE_RESOURCES_ANCIENT,
            onFinish: null,
            [
                m_strGameDB,
                m_lSerialNO,
                SelectedHeroSerial,
                iSetGroupID,
                .. lResourcesValue.Select(lAmount => (object)(int)lAmount),
                vResponse,
            ]
        );

    /// <summary>Unlocks the skill of a set.</summary>
    public IEnumerator DoAPI_SAVE_LIBERATE_ANCIENT(int iSetGroupID, Callback? vResponse) =>
        APIUpdate(
            STEP.API_SAVE_LIBERATE_ANCIENT,
            onFinish: null,
            m_strGameDB,
            m_lSerialNO,
            SelectedHeroSerial,
            iSetGroupID,
            vResponse
        );

    /// <summary>Unlocks a passive skill.</summary>
    /// <param name="btAncientPassive">All passive skills that are unlocked then.</param>
    /// <param name="iGroupIDs">The five sets of the lineage, or zeros for the final passive skill.</param>
    public IEnumerator DoAPI_SAVE_PASSIVE_ANCIENT(
        KQ_AncientPassiveFlag btAncientPassive,
        int[] iGroupIDs,
        KQ_InfluenceType eCategoryType,
        Callback? vResponse
    ) =>
        APIUpdate(
            STEP.API_SAVE_PASSIVE_ANCIENT,
            onFinish: null,
            [
                m_strGameDB,
                m_lSerialNO,
                SelectedHeroSerial,
                (byte)btAncientPassive,
                .. iGroupIDs.Cast<object>(),
                (byte)eCategoryType,
                vResponse,
            ]
        );

    /// <summary>
    /// Applies the reply to selecting an ancient set. It contains the hero's progress with all sets. If the player has
    /// no ticket, they can buy one.
    /// </summary>
    public void OnAPI_SAVE_CHAR_ANCIENT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse)
    {
        var vStep = Reply(vRESULT, bERROR)
            .OnErrorBriefly(SameSetSelected, "text_key_ui_ancient_api_error_code")
            .OnError(NotEnoughAncientTickets, OfferAncientTickets);
        ApplyAncientReply(vStep, vResponse, (vHero, vRows, vReply) =>
        {
            vHero.ClearAncient();
            foreach (var vRow in vRows)
                vHero.ParseAncientForceData(vRow);

            var vTicketsLeft = vReply["table2"];
            OnAPI_RESOURCE_UPDATE(vTicketsLeft);
        });
    }

    private void OfferAncientTickets()
    {
        var onYes = CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.OpenShopUpgradeStone));
        CurrentScreen?.AskToConfirm(Localization.Get("text_key_ui_change_ancient_shortage"), onYes);
    }

    public void OnAPI_SAVE_ITEM_ANCIENT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyAncientReply(
            Reply(vRESULT, bERROR).OnErrorBriefly(PartAlreadyRegistered, "text_key_ui_ancient_set_aready"),
            vResponse,
            (vHero, vRows, vReply) =>
            {
                vHero.ParseAncientForceData(vRows[0]);
                foreach (var vRow in vReply.Rows("table2"))
                    DeleteItem(KQ_JSONCtrl.GetLONG(vRow, "Delete GUID"));
            }
        );

    public void OnAPI_SAVE_RESOURCES_ANCIENT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyAncientReply(
            Reply(vRESULT, bERROR)
                .OnError(NotEnoughGoldForTributes, "text_key_ui_gold_shortage")
                .OnError(NotEnoughTributes, "text_key_ui_not_resource"),
            vResponse,
            (vHero, vRows, vReply) =>
            {
                var lOfferedBefore = CountOfferedTributes(vHero);
                vHero.ParseAncientForceData(vRows[0]);
                OnAPI_RESOURCE_UPDATE(vReply["table2"]);

                var lOffered = CountOfferedTributes(vHero) - lOfferedBefore;
                CountForChallenges(KQ_MissionConditionType.tribute_use, (int)lOffered);
            }
        );

    public void OnAPI_SAVE_LIBERATE_ANCIENT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyAncientReply(Reply(vRESULT, bERROR), vResponse, (vHero, vRows, vReply) =>
        {
            vHero.ParseAncientForceData(vRows[0]);
            UpdateGoldAndLearnSkills(vHero, vReply);
            CountForChallenges(KQ_MissionConditionType.ancient_active_liberate);
        });

    public void OnAPI_SAVE_PASSIVE_ANCIENT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyAncientReply(
            Reply(vRESULT, bERROR).OnError(NotEnoughGoldForPassive, "text_key_ui_gold_shortage"),
            vResponse,
            (vHero, vRows, vReply) =>
            {
                var eBefore = vHero.a_eAncientPassive;
                vHero.a_eAncientPassive = (KQ_AncientPassiveFlag)KQ_JSONCtrl.GetBYTE(vRows[0], "AncientPassive");
                UpdateGoldAndLearnSkills(vHero, vReply);

                // Challenges do not count the final passive skill.
                var eUnlocked = vHero.a_eAncientPassive & ~eBefore;
                if (eUnlocked != vHero.AncientPassiveFlag(KQ_InfluenceType.Final))
                    CountForChallenges(KQ_MissionConditionType.ancient_category_passive_liberate);
            }
        );

    /// <summary>Returns the number of tributes that the player has offered to all sets of a hero.</summary>
    private static long CountOfferedTributes(KQ_CharacterDB vHero) =>
        vHero.a_dicAncientForce.Values.Sum(vSet => vSet.a_lResources.Sum(iAmount => (long)iAmount));

    /// <summary>Counts something for the challenges on the screen. The service has counted it already.</summary>
    private static void CountForChallenges(KQ_MissionConditionType eCondition, int iTimes = 1) =>
        KQ_MissionMGR.a_inst.AddMissionCheck(KQ_MissionType.challenge, eCondition, iTimes);

    private void UpdateGoldAndLearnSkills(KQ_CharacterDB vHero, JsonNode vReply)
    {
        OnAPI_RESOURCE_UPDATE(vReply["table2"]);
        foreach (var vRow in vReply.Rows("table3"))
            vHero.GetOrAddAncientSkill(KQ_JSONCtrl.GetINT(vRow, "SkillID"));

        OnAPI_SKILL_LEARN_UPDATE(vReply["table3"]);
    }

    /// <summary>Applies a reply about ancient sets, and then updates the hero's skill and stats.</summary>
    /// <param name="vResponse">Runs after that.</param>
    /// <param name="onApply">
    /// Changes the hero. Its arguments are the hero, the rows about ancient sets, and the whole reply.
    /// </param>
    private void ApplyAncientReply(
        StepReply vStep,
        Callback? vResponse,
        Action<KQ_CharacterDB, JsonNode, JsonNode> onApply
    ) =>
        vStep
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                m_eSTEP = STEP.Completed;
                if (vReply["table1"] is not { Count: > 0 } vRows || GetCharacterDB() is not { } vHero)
                    return;

                onApply(vHero, vRows, vReply);
                vHero.AncientActiveCheck(vHero);
                vHero.UpdateSTATs();
                ExecDelegate(vResponse);
            });
}
