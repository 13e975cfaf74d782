// A puddle that is there as far as rain has filled it, with light that runs over it.
uniform float _SpecularIntensity;
uniform float UnscaledTime;

vec4 Shade(vec2 source, vec4 color) {
    vec4 water = texture(_MainTex, source) * color;
    float light = smoothstep(0.85, 1.0, sin(place.x * 2.3 + place.y * 5.1 + UnscaledTime * 1.7) * sin(place.x * 3.7 - UnscaledTime * 1.1));
    return (water + vec4(0.5, 0.6, 0.8, 0) * light * water.a) * _SpecularIntensity;
}
