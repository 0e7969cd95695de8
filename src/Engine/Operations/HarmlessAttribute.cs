namespace Orvane.Engine;

/// <summary>
/// What the operation does costs nothing and gives nothing up: it only leads elsewhere. A question whose "yes" calls
/// nothing else answers at once to a player who has only just paid for something.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class HarmlessAttribute : Attribute;
