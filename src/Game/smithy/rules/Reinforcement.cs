using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Game;

/// <summary>Ways to reinforce an item. Players know them as "Standard", "Premium" and "Reforge".</summary>
public enum KQ_ReinforceCostType
{
    /// <summary>Costs gold and normal tickets. From step 10 on, a failure costs a step.</summary>
    normal = 0,

    /// <summary>Costs premium tickets. The chance is twice as high, and a failure costs no step.</summary>
    premium = 1,

    /// <summary>Costs premium tickets. The item gains or loses up to two steps at random.</summary>
    back = 2,
}

/// <summary>
/// Rules for reinforcing items: prices, chances and risks. An item of reinforcement step 7 is shown as "+7".
/// </summary>
public static class Reinforcement
{
    /// <summary>From this step on, an item loses a step if the normal way fails.</summary>
    public const int FirstRiskyStep = 10;

    /// <summary>The most steps that an item can gain or lose with <see cref="KQ_ReinforceCostType.back"/>.</summary>
    public const int MaxReforgeSteps = 2;

    /// <summary>Returns the parameters that tell the service which way the player has chosen.</summary>
    public static (int Ticket1, int Ticket2, byte Back) GetTicketParameters(KQ_ReinforceCostType eType) =>
        eType switch
        {
            KQ_ReinforceCostType.normal => ((int)ticket_B, (int)ticket_C, 0),
            KQ_ReinforceCostType.premium => ((int)ticket_P, 0, 0),
            _ => ((int)ticket_P, 0, 1),
        };

    /// <summary>
    /// Returns the price of an attempt. If the player cannot pay several parts of it, the first one is shown.
    /// </summary>
    /// <param name="vNext">Row of the step that the item would reach.</param>
    public static (KQ_ResourceType Type, int Amount)[] GetPrice(KQ_ReinforceCostType eType, KQ_ReinforceData vNext) =>
        eType == KQ_ReinforceCostType.normal
            ? [(ticket_B, vNext.a_btTicket_B), (ticket_C, vNext.a_btTicket_C), (gold, vNext.a_iGoldCost)]
            : [(ticket_P, vNext.a_btTicket_P)];

    /// <summary>
    /// Returns true if the grade of the item is high enough for the next step. Each transcendence counts one grade
    /// more.
    /// </summary>
    public static bool HasGradeFor(KQ_ItemBase vItem, KQ_ReinforceData vNext) =>
        (int)vItem.a_eGrade + vItem.a_iTranscendence >= vNext.a_btMinGrade;

    /// <summary>
    /// Returns the chance of the next step in percent. Not for <see cref="KQ_ReinforceCostType.back"/>, which has no
    /// single chance.
    /// </summary>
    public static int GetChance(KQ_ReinforceCostType eType, KQ_ReinforceData vNext)
    {
        var iFactor = eType == KQ_ReinforceCostType.premium ? 2 : 1;
        return Math.Min(100, vNext.a_btRate * iFactor);
    }
}
