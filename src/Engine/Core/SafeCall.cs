namespace Orvane.Engine;

/// <summary>Calls somebody else's code so that its failure is logged and stops nobody.</summary>
public static class SafeCall
{
    public static void Run(Action action, string what)
    {
        try
        {
            action();
        }
        catch (Exception failure)
        {
            Log.Error(
                $"The {what} {action.Method.Name} of {action.Target ?? action.Method.DeclaringType} failed",
                failure
            );
        }
    }
}
