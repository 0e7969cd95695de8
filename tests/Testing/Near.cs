namespace Orvane.Testing;

public static class Near
{
    public static void Equal(Vector3 expected, Vector3 actual, float within = 0.005f)
    {
        if (!(Vector3.Distance(expected, actual) <= within))
            throw new TestFailure($"Expected {expected} within {within}, but it is {actual}");
    }
}
