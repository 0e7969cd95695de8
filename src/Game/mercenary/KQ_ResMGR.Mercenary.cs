namespace Orvane.Game;

// What the hero has earned as a mercenary since the registration, and the mercenary title of each hero.
public partial class KQ_ResMGR
{
    /// <summary>Who may hire the hero. None if the hero is not registered as a mercenary.</summary>
    public KQ_MercenaryType a_eMercenaryType { get; set; }

    /// <summary>Who may hire the hero, as last selected in the registration menu.</summary>
    public KQ_MercenaryType a_eMercenaryInfoType { get; set; }

    /// <summary>True once the service has sent the heroes' mercenary ranks. No titles are shown before.</summary>
    public bool a_bTitleSET { get; set; }

    /// <summary>Number of times that the service has sent the heroes' mercenary ranks.</summary>
    public int a_iRankNotices { get; internal set; }

    /// <summary>Network id of the player who has hired the hero, or 0.</summary>
    public long a_lMercenaryHost { get; set; }

    /// <summary>True if the player's hero was a mercenary in the trial that has just ended.</summary>
    public bool a_bSubjugateMercenaryReward { get; set; }

    /// <summary>Whether a training has been played whose result is not saved yet.</summary>
    public bool a_bMainGame
    {
        get;
        set
        {
            // Keep the hero who trained, because the player may select another hero before the result is saved.
            if (value && !field)
                a_btTrainee = Account.a_btSlotIndex;
            field = value;
        }
    }

    /// <summary>Slot of the hero whose training is not saved yet.</summary>
    public byte a_btTrainee { get; private set; }

    /// <summary>Resources that the hero has earned as a mercenary since the registration.</summary>
    public OrderedDictionary<KQ_ResourceType, int> a_dicMercenaryReward { get; } = [];

    /// <summary>Number of runs as a mercenary since the registration, by mode.</summary>
    public OrderedDictionary<KQ_StageType, int> a_dicMercenaryLOG { get; } = [];

    public long a_lMercenaryEXP { get; private set; }

    public int a_iMercenaryPoint { get; private set; }

    /// <summary>Clears the run log when the hero is registered as a mercenary or the registration ends.</summary>
    public void InitMercenaryDATA(KQ_MercenaryType eType)
    {
        a_dicMercenaryReward.Clear();
        a_dicMercenaryLOG.Clear();
        a_lMercenaryEXP = 0;
        a_iMercenaryPoint = 0;
        a_lMercenaryHost = 0;
        a_eMercenaryType = eType;
    }

    public void AddMercenaryReward(KQ_ResourceType eType, int iCount) =>
        a_dicMercenaryReward[eType] = a_dicMercenaryReward.GetValueOrDefault(eType) + iCount;

    public void AddMercenaryLOG(KQ_StageType eType, int iCount) =>
        a_dicMercenaryLOG[eType] = a_dicMercenaryLOG.GetValueOrDefault(eType) + iCount;

    public void AddMercenaryEXP(long lEXP) => a_lMercenaryEXP += lEXP;

    public void AddMercenaryPoint(int iPoint) => a_iMercenaryPoint += iPoint;

    /// <summary>Saves which title a hero shows. Writes the settings only if the title has changed.</summary>
    public void SaveMercenaryTitle(byte btSlot, KQ_MercenaryKindType eKind, bool bWeek, KQ_MercenaryGradeType eGrade)
    {
        bool bIsSaved =
            a_eTitleMercenaryType[btSlot] == eKind
            && a_bTitleMercenaryWeek[btSlot] == bWeek
            && a_eTitleMercenaryGradeType[btSlot] == eGrade;
        if (bIsSaved)
            return;

        var vFile = ReadConfig();
        if (vFile == null)
            return;

        a_eTitleMercenaryType[btSlot] = eKind;
        a_bTitleMercenaryWeek[btSlot] = bWeek;
        a_eTitleMercenaryGradeType[btSlot] = eGrade;
        WriteConfig(vFile, MercenaryTitleEntries(btSlot));
    }

    /// <summary>Adds one to the number of trainings that a hero has cleared, and saves it in the settings.</summary>
    public void SaveMiniGameCount(byte btSlot)
    {
        var vFile = ReadConfig();
        if (vFile == null)
            return;

        a_iMiniGameClearCount[btSlot]++;
        WriteConfig(vFile, [MiniGameEntry(btSlot)]);
    }
}
