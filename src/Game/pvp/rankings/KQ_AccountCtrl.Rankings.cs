namespace Orvane.Game;

// Web calls of the rankings window. A reply is ignored if the window is closed.
public partial class KQ_AccountCtrl
{
    /// <summary>Loads a page of the ranking of heroes by experience.</summary>
    /// <param name="btType">The class to rank, or 0 for all.</param>
    public IEnumerator DoAPI_RANKING_CHARACTER(long lCharNo, byte btType, int iPage) =>
        LoadStepFromAPI(STEP.API_RANKING_CHARACTER, vWaitUI: null, m_strGameDB, lCharNo, btType, iPage);

    /// <summary>Loads a page of the ranking of items.</summary>
    /// <param name="lItemNo">The player's own item, whose rank is loaded as well.</param>
    /// <param name="btType">The kind of equipment to rank.</param>
    public IEnumerator DoAPI_RANKING_EQUIPMENT(long lCharNo, long lItemNo, byte btType, int iPage) =>
        LoadStepFromAPI(STEP.API_RANKING_EQUIPMENT, vWaitUI: null, m_strGameDB, lCharNo, lItemNo, btType, iPage);

    /// <summary>Loads the profile of a hero in a ranking. The callback runs even if this fails.</summary>
    public IEnumerator DoAPI_RANK_LOAD_CHARPOWERINFO(string strGameDB, long lCharNo, Callback? onFinish)
    {
        yield return LoadStepFromAPI(STEP.API_RANK_LOAD_CHARPOWERINFO, vWaitUI: null, strGameDB, lCharNo);
        ExecDelegate(onFinish);
    }

    /// <summary>Shows the loaded page of the ranking of heroes.</summary>
    public void OnAPI_RANKING_CHARACTER(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                var vWindow = FindRankingWindow(vReply);
                if (vWindow == null)
                    return;

                var vOwnRow = vReply["table0"]![0];
                var vOwnEntry = CreateOwnEntry(
                    vOwnRow,
                    KQ_JSONCtrl.GetBYTE(vOwnRow, "btClassID"),
                    KQ_JSONCtrl.GetLONG(vOwnRow, "lEXP")
                );
                int iSecondsToUpdate = KQ_JSONCtrl.GetINT(vReply["table2"]![0], "iSecond");
                var vEntries = vReply
                    .Rows("table1")
                    .Select(vRow =>
                        ReadRankingInfo(vRow) with
                        {
                            m_lCharNo = KQ_JSONCtrl.GetLONG(vRow, "lCharNo"),
                            m_btGameDB = KQ_JSONCtrl.GetBYTE(vRow, "btGameDB"),
                        }
                    );
                vWindow.RankCharacterResult(vOwnEntry, iSecondsToUpdate, [.. vEntries]);
            });

    /// <summary>Shows the loaded page of the ranking of items.</summary>
    public void OnAPI_RANKING_EQUIPMENT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                var vWindow = FindRankingWindow(vReply);
                if (vWindow == null)
                    return;

                byte btClass = (byte)(m_btSlotIndex + 1);
                var vOwnEntry = CreateOwnEntry(vReply["table0"]![0], btClass, GetCharacterDB()?.a_lEXP ?? 0);
                int iSecondsToUpdate = KQ_JSONCtrl.GetINT(vReply["table2"]![0], "iSecond");
                var vEntries = vReply
                    .Rows("table1")
                    .Select(vRow =>
                        ReadRankingInfo(vRow) with
                        {
                            m_btItemGameDB = KQ_JSONCtrl.GetBYTE(vRow, "btGameDB"),
                            m_vGearITEM = ReadRankedGear(vRow),
                        }
                    );
                vWindow.RankEquipmentResult(vOwnEntry, iSecondsToUpdate, [.. vEntries]);
            });

    /// <summary>Returns the open rankings window, or null if it is closed or the reply is incomplete.</summary>
    private static KQ_TotalRankingCtrl? FindRankingWindow(JsonNode vReply)
    {
        bool bIsComplete = vReply["table0"] != null && vReply["table1"] != null && vReply["table2"] != null;
        return bIsComplete ? CurrentScreen?.a_vTotalRankingCTRL : null;
    }

    /// <summary>Reads what all entries of a ranking have in common.</summary>
    private static tagRANKINGINFO ReadRankingInfo(JsonNode vRow) =>
        new()
        {
            m_iRanking = KQ_JSONCtrl.GetINT(vRow, "iRank"),
            m_strNickName = KQ_JSONCtrl.Get(vRow, "strNickName", ""),
            m_btClassID = KQ_JSONCtrl.GetBYTE(vRow, "btClassID"),
            m_lEXP = KQ_JSONCtrl.GetLONG(vRow, "lEXP"),
        };

    /// <summary>Reads an item of the ranking. Returns null if the tables do not contain it.</summary>
    private static KQ_GearItem? ReadRankedGear(JsonNode vRow)
    {
        var vItemData = KQ_ItemData.GetItemData(KQ_JSONCtrl.GetINT(vRow, "iItemID"));
        var vItem = KQ_ItemBase.CreateItem<KQ_GearItem>(vItemData);
        if (vItem == null)
            return null;

        vItem.a_eGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vRow, "btGrade");
        vItem.a_iUpgrade = KQ_JSONCtrl.GetBYTE(vRow, "btLevel");
        vItem.a_lGUID = KQ_JSONCtrl.GetLONG(vRow, "lItemNo");

        // The column has a misleading name: it contains the reinforcement, not the transcendence.
        vItem.a_iReinforce = KQ_JSONCtrl.GetBYTE(vRow, "btTranscend");
        vItem.UpdateSTATs();
        return vItem;
    }

    /// <summary>Creates the entry of the player's own hero.</summary>
    private tagRANKINGINFO CreateOwnEntry(JsonNode? vRow, byte btClassID, long lEXP) =>
        new()
        {
            m_iRanking = KQ_JSONCtrl.GetINT(vRow, "iRank"),
            m_strNickName = a_strNickName,
            m_btClassID = btClassID,
            m_lEXP = lEXP,
        };
}
