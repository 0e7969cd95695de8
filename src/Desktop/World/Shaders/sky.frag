in vec2 vUv;
out vec4 result;

uniform sampler2D noise;

// The camera's directions: right and up reach to the edges of the picture, and forward to its middle.
uniform vec4 look[3];

void main() {
    vec2 at = vUv * 2.0 - 1.0;
    vec3 direction = normalize(look[2].xyz + look[0].xyz * at.x + look[1].xyz * at.y);
    float height = max(direction.y, 0.0);
    vec3 sky = mix(horizon(direction), ZENITH, 1.0 - exp(-height * 4.0));

    float cloud = texture(noise, direction.xz / (height + 0.18) * 0.12 + TIME * 0.002).g;
    cloud = smoothstep(0.72 - CLOUDS * 0.4, 0.98 - CLOUDS * 0.4, cloud) * smoothstep(0.02, 0.22, height) * saturate(CLOUDS * 4.0);
    sky = mix(sky, mix(FOG, FOG_AT_SUN, 0.6) * 1.12, cloud * 0.8);

    float fromSun = 1.0 - dot(direction, TO_SUN);
    sky += FOG_AT_SUN * saturate(CLOUDS * 4.0) * 0.0012 / (fromSun + 0.0008);
#if SHADOW_TAPS > 0
    result = vec4(sky, 0.0);
#else
    result = vec4(sky, 1.0);
#endif
}
