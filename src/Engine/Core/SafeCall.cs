namespace Orvane.Engine;

/// <summary>Calls listeners and callbacks so that an exception in one of them does not stop the caller.</summary>
public static class SafeCall
{
    /// <summary>Runs the action and logs its exception, if it throws one.</summary>
    /// <param name="what">The kind of action for the log, such as "posted action".</param>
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
