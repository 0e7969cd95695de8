namespace Orvane.Game;

// The pages of the ranking window. An answer that finds no window is dropped.
public partial class KQ_AccountCtrl
{
    /// <param name="btType">A class, or 0 for all.</param>
    public IEnumerator DoAPI_RANKING_CHARACTER(long lCharNo, byte btType, int iPage) =>
        LoadStepFromAPI(STEP.API_RANKING_CHARACTER, null, m_strGameDB, lCharNo, btType, iPage);

    /// <param name="btType">The part of the equipment.</param>
    public IEnumerator DoAPI_RANKING_EQUIPMENT(long lCharNo, long lItemNo, byte btType, int iPage) =>
        LoadStepFromAPI(STEP.API_RANKING_EQUIPMENT, null, m_strGameDB, lCharNo, lItemNo, btType, iPage);

    /// <summary><paramref name="onFinish"/> runs however the load ends.</summary>
    public IEnumerator DoAPI_RANK_LOAD_CHARPOWERINFO(string strGameDB, long lCharNo, Callback? onFinish)
    {
        yield return LoadStepFromAPI(STEP.API_RANK_LOAD_CHARPOWERINFO, null, strGameDB, lCharNo);
        ExecDelegate(onFinish);
    }

    public void OnAPI_RANKING_CHARACTER(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                if (RankingWindowFor(vReply) is not { } vWindow)
                    return;

                var vOwn = vReply["table0"]![0];
                vWindow.RankCharacterResult(
                    OwnRankingInfo(vOwn, KQ_JSONCtrl.GetBYTE(vOwn, "btClassID"), KQ_JSONCtrl.GetLONG(vOwn, "lEXP")),
                    KQ_JSONCtrl.GetINT(vReply["table2"]![0], "iSecond"),
                    [
                        .. vReply
                            .Rows("table1")
                            .Select(vRow =>
                                ReadRankingInfo(vRow) with
                                {
                                    m_lCharNo = KQ_JSONCtrl.GetLONG(vRow, "lCharNo"),
                                    m_btGameDB = KQ_JSONCtrl.GetBYTE(vRow, "btGameDB"),
                                }
                            ),
                    ]
                );
            });

    public void OnAPI_RANKING_EQUIPMENT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
                RankingWindowFor(vReply)
                    ?.RankEquipmentResult(
                        OwnRankingInfo(vReply["table0"]![0], (byte)(m_btSlotIndex + 1), GetCharacterDB()?.a_lEXP ?? 0),
                        KQ_JSONCtrl.GetINT(vReply["table2"]![0], "iSecond"),
                        [
                            .. vReply
                                .Rows("table1")
                                .Select(vRow =>
                                    ReadRankingInfo(vRow) with
                                    {
                                        m_btItemGameDB = KQ_JSONCtrl.GetBYTE(vRow, "btGameDB"),
                                        m_vGearITEM = ReadRankedGear(vRow),
                                    }
                                ),
                        ]
                    )
            );

    private static KQ_TotalRankingCtrl? RankingWindowFor(JsonNode vReply) =>
        vReply["table0"] != null && vReply["table1"] != null && vReply["table2"] != null
            ? CurrentScreen?.a_vTotalRankingCTRL
            : null;

    private static tagRANKINGINFO ReadRankingInfo(JsonNode vRow) =>
        new()
        {
            m_iRanking = KQ_JSONCtrl.GetINT(vRow, "iRank"),
            m_strNickName = KQ_JSONCtrl.Get(vRow, "strNickName", ""),
            m_btClassID = KQ_JSONCtrl.GetBYTE(vRow, "btClassID"),
            m_lEXP = KQ_JSONCtrl.GetLONG(vRow, "lEXP"),
        };

    private static KQ_GearItem? ReadRankedGear(JsonNode vRow)
    {
        if (
            KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(KQ_JSONCtrl.GetINT(vRow, "iItemID")))
            is not { } vItem
        )
        {
            return null;
        }

        vItem.a_eGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vRow, "btGrade");
        vItem.a_iUpgrade = KQ_JSONCtrl.GetBYTE(vRow, "btLevel");
        vItem.a_lGUID = KQ_JSONCtrl.GetLONG(vRow, "lItemNo");

        // Despite its name.
        vItem.a_iReinforce = KQ_JSONCtrl.GetBYTE(vRow, "btTranscend");
        vItem.UpdateSTATs();
        return vItem;
    }

    private tagRANKINGINFO OwnRankingInfo(JsonNode? vRow, byte btClassID, long lEXP) =>
        new()
        {
            m_iRanking = KQ_JSONCtrl.GetINT(vRow, "iRank"),
            m_strNickName = a_strNickName,
            m_btClassID = btClassID,
            m_lEXP = lEXP,
        };
}
