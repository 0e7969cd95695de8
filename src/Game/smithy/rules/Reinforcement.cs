using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Game;

/// <summary>The ways to pay for a reinforcement.</summary>
public enum KQ_ReinforceCostType
{
    normal = 0,
    premium = 1,
    back = 2,
}

/// <summary>What the three ways of reinforcing ask and risk.</summary>
public static class Reinforcement
{
    /// <summary>From this step on, a plain attempt that fails loses a step.</summary>
    public const int FirstRiskyStep = 10;

    /// <summary>The most steps that the gamble gains or loses.</summary>
    public const int WidestSwing = 2;

    /// <summary>The three values by which a call names the way.</summary>
    public static (int Ticket1, int Ticket2, byte Back) TicketsOf(KQ_ReinforceCostType eType) =>
        eType switch
        {
            KQ_ReinforceCostType.normal => ((int)ticket_B, (int)ticket_C, 0),
            KQ_ReinforceCostType.premium => ((int)ticket_P, 0, 0),
            _ => ((int)ticket_P, 0, 1),
        };

    /// <summary>In the order in which a lack is told.</summary>
    public static (KQ_ResourceType Type, int Amount)[] Price(KQ_ReinforceCostType eType, KQ_ReinforceData vNext) =>
        eType == KQ_ReinforceCostType.normal
            ? [(ticket_B, vNext.a_btTicket_B), (ticket_C, vNext.a_btTicket_C), (gold, vNext.a_iGoldCost)]
            : [(ticket_P, vNext.a_btTicket_P)];

    public static bool HasGradeFor(KQ_ItemBase vItem, KQ_ReinforceData vNext) =>
        (int)vItem.a_eGrade + vItem.a_iTranscendence >= vNext.a_btMinGrade;

    /// <summary>In percent, for the two ways that either gain one step or fail.</summary>
    public static int ChanceOf(KQ_ReinforceCostType eType, KQ_ReinforceData vNext) =>
        Math.Min(100, vNext.a_btRate * (eType == KQ_ReinforceCostType.premium ? 2 : 1));
}
