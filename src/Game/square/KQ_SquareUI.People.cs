using static Orvane.Game.KQ_ContentsMoveNPCType;

namespace Orvane.Game;

// Leads the player's character to the people in town, who open the menus of the modes.
public partial class KQ_SquareUI
{
    /// <summary>The people in town. The index is a <see cref="KQ_ContentsMoveNPCType"/>.</summary>
    public TownNpc?[]? m_vPosts;

    // The person to whom each button of the bottom row leads. The index is a KQ_BotButtonType.
    private static readonly IReadOnlyList<KQ_ContentsMoveNPCType> NpcOfButton =
    [
        arena,
        battlefield,
        kaya,
        dayli,
        adventure,
        valor,
        raid,
        count,
    ];

    // The person to whom the character was sent last.
    private KQ_ContentsMoveNPCType m_eWalkingTo = count;

    /// <summary>True while the character walks, or waits for the room server to let it walk.</summary>
    private bool IsWalking
    {
        get
        {
            if (m_vMainChar.OrNull() is not { } vChar)
                return false;

            return vChar.a_bRunTO || vChar.a_vAISkill?.IsMoveSKILL() == true;
        }
    }

    /// <summary>Returns the person in town who opens a mode.</summary>
    public static KQ_ContentsMoveNPCType GetNPCType(KQ_StageType eType) => StageMode.Get(eType).EntranceNpc;

    /// <summary>
    /// Sends the character to a person in town, whose menu opens on arrival. If the character is already there, the
    /// menu opens at once.
    /// </summary>
    public void MoveToNPC(KQ_ContentsMoveNPCType eType)
    {
        var bIsNobody = eType == count;
        var iPerson = (int)eType;
        if (bIsNobody || m_vSceneUNITs.At(iPerson).OrNull() is not KQ_AnimatableUnit vFigure)
            return;

        var vNpc = m_vPosts.At(iPerson).OrNull();
        if (vNpc is { HasVisitor: true })
        {
            vNpc.Serve();
            return;
        }

        m_eWalkingTo = eType;
        MoveMAIN(vFigure);
    }

    /// <summary>Stops the character.</summary>
    public void StopWalking()
    {
        m_vUserRaycastCtrl.OrNull()?.ReleaseDIR();
        if (IsWalking)
            MoveMAIN(vGOAL: null);
    }

    /// <summary>
    /// Opens the menu of a person in town when the character stands near them. People whom the character only passes on
    /// its way to somebody else do nothing. They also do nothing while a window covers the town, unless a tutorial
    /// leads the player.
    /// </summary>
    public void OnReached(TownNpc vNpc)
    {
        var eType = (KQ_ContentsMoveNPCType)Array.IndexOf(m_vPosts ?? [], vNpc);
        var bIsPassingBy = IsWalking && m_eWalkingTo != eType;
        var bIsBusy = IsCovered && !a_isMoveTutorial;
        if (!bIsPassingBy && !bIsBusy)
            vNpc.Serve();
    }

    /// <summary>Sends the character to the person whom the player has clicked.</summary>
    public void OnChosen(TownNpc vNpc) => MoveToNPC((KQ_ContentsMoveNPCType)Array.IndexOf(m_vPosts ?? [], vNpc));

    public void OpenWorldMap() => KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneStage);

    /// <summary>
    /// Highlights the compass if the player has enough adventure points or any dungeon key for a run.
    /// </summary>
    public void CheckContentsMove()
    {
        const int iMinAdventurePoints = 4;

        var bCanPlay = Account.GetResources(KQ_ResourceType.adv_point) >= iMinAdventurePoints;
        for (var eKey = KQ_ResourceType.daily_key; eKey <= KQ_ResourceType.Territory_key; eKey++)
            bCanPlay |= Account.GetResources(eKey) > 0;

        if (bCanPlay)
            PartOf<FadeTween>(KQ_SquareUIGroupType.compass_outline).OrNull()?.Enabled = true;
    }

    private static IEnumerable<KQ_StageType> ModesOfferedBy(KQ_ContentsMoveNPCType eNpc) =>
        StageMode.All.Where(vMode => vMode.EntranceNpc == eNpc).Select(vMode => vMode.Type);
}
